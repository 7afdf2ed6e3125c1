import type {
  EarlyWarningRecord,
  EarlyWarningSetting,
  IndicatorRange,
  SettingUpdate,
} from '@/features/warnings/api'
import { aboutPatient, aeRecordIdOf, fitsAeCase } from './alerts'
import { patientFilters, patientRowExtras, teamPatientView } from './patients'
import { requirePatient, requireRight } from './rights'
import { patientOf, teamPatientOf } from './seed/patients'
import {
  normalRangeOf,
  REFERENCE_SETTINGS,
  referencesFor,
  warningRecordsIn,
  warningSettingsIn,
  type StoredWarningSetting,
} from './seed/warnings'
import { requireRow, paged, refuse, serve, type Context } from './serve'
import { careTeamIds, teamCounters } from './teams/teams'
import { newId, removeRows, type World } from './world'

const recordsOfTeams = (world: World, teamIds: string[]) =>
  warningRecordsIn(world).filter(({ teamId = '' }) => teamIds.includes(teamId))

const recordView = (world: World, record: EarlyWarningRecord): EarlyWarningRecord => ({
  ...record,
  ...aboutPatient(world, record),
  earlyWarningRecordList: record.earlyWarningRecordList?.map((entry) => ({
    ...entry,
    aeRecordId: aeRecordIdOf(world, entry.id),
  })),
})

/** The warning settings that apply to a patient, also those of other patients that include this one. */
export const settingsOf = (
  world: World,
  { teamId, patientId = '' }: { teamId?: string; patientId?: string },
) =>
  warningSettingsIn(world).filter(
    (setting) =>
      setting.teamId === teamId && [setting.patientId, ...setting.relPatientIds].includes(patientId),
  )

function flatRange(setting: EarlyWarningSetting): IndicatorRange {
  const { minNormalValue, maxNormalValue } = normalRangeOf(setting) ?? {}
  const { keyIndicators, shortKeyIndicators, unit, earlyWarningSettingType } = setting
  const bounds = { minNormalValue: Number(minNormalValue), maxNormalValue: Number(maxNormalValue) }
  return { keyIndicators, shortKeyIndicators, unit, earlyWarningSettingType, ...bounds }
}

const checkRight = (context: Context, teamId: string | undefined) =>
  requireRight(context, teamId, 'EarlyWarningSetting', '没有设置预警的权限')

function saveSetting({ model, ...lists }: SettingUpdate, context: Context) {
  const { world } = context
  checkRight(context, model.teamId)
  requirePatient(world, model.teamId, model.patientId)
  for (const { patientId } of lists.earlyWarningSettingPatientModels)
    requirePatient(world, model.teamId, patientId)
  const { minNormalValue, maxNormalValue } = normalRangeOf(model) ?? {}
  if (!(Number(minNormalValue) <= Number(maxNormalValue))) refuse(-400, '范围应为数字，且下限不高于上限')
  const isTwin = (other: StoredWarningSetting) =>
    other.id !== model.id && other.keyIndicators === model.keyIndicators
  if (settingsOf(world, model).some(isTwin)) refuse(-400, '该指标已设置预警')

  const setting = {
    ...model,
    earlyWarningSettingNoticeList: lists.earlyWarningSettingNoticeModels,
    relPatientIds: lists.earlyWarningSettingPatientModels.flatMap(({ patientId = '' }) =>
      patientId === model.patientId ? [] : patientId,
    ),
  }
  if (model.id) Object.assign(requireRow(warningSettingsIn(world), model.id), setting)
  else warningSettingsIn(world).unshift({ ...setting, id: newId(world, 'setting') })
  return {}
}

teamCounters.warningCount = (teamIds, { world }) =>
  recordsOfTeams(world, teamIds)
    .filter((record) => record.earlyWarningRecordStatus === 'Init')
    .reduce((sum, { warningCount = 0 }) => sum + warningCount, 0)

// Leaves patients out of the picker of a warning setting if the setting's indicator is watched for them already.
patientFilters.push(
  ({ shortKeyIndicators }, row, world) =>
    !shortKeyIndicators ||
    !settingsOf(world, row).some((setting) => setting.shortKeyIndicators === shortKeyIndicators),
)

patientRowExtras.push((row, world) => {
  const earlyWarningSetting = settingsOf(world, row).map(({ id }) => ({ id }))
  return { hasEarlyWarningSetting: earlyWarningSetting.length > 0, earlyWarningSetting }
})

export const warnings = serve({
  '/earlyWarningRecord/list4Sort': (body, context) => {
    const { patientId, teamId, earlyWarningRecordStatus: status, aeCase } = body.query ?? {}
    const records = recordsOfTeams(context.world, careTeamIds(context, teamId))
      .filter((record) => !patientId || record.patientId === patientId)
      .filter((record) => !status || record.earlyWarningRecordStatus === status)
      .map((record) => recordView(context.world, record))
      .filter((record) => record.earlyWarningRecordList?.some((entry) => fitsAeCase(aeCase, entry)))
    return paged(body, records)
  },
  '/earlyWarningRecord/status/update': ({ idList, status }, context) => {
    for (const record of recordsOfTeams(context.world, careTeamIds(context))) {
      if (record.earlyWarningRecordList?.every(({ id }) => idList.includes(id)))
        record.earlyWarningRecordStatus = status
    }
    return {}
  },
  '/earlyWarningSetting/indicators': ({ parseTemplateIds, ...who }, { world }) => ({
    list: referencesFor(patientOf(world, who.patientId)?.sex)
      .filter((reference) => parseTemplateIds.includes(reference.parseTemplateId))
      .map(
        (reference) =>
          settingsOf(world, who).find((own) => own.keyIndicators === reference.keyIndicators) ?? reference,
      )
      .map(flatRange),
  }),
  '/earlyWarningSetting/list': (body, { world }) =>
    paged(
      body,
      body.query?.earlyWarningSettingType === 'System'
        ? REFERENCE_SETTINGS
        : settingsOf(world, body.query ?? {}),
    ),
  '/earlyWarningSetting/get': ({ id }, { world }) => {
    const { relPatientIds, ...setting } = requireRow(warningSettingsIn(world), id)
    const rows = relPatientIds.flatMap((patientId) => teamPatientOf(world, setting.teamId, patientId) ?? [])
    return { data: { ...setting, relPatientList: rows.map((row) => teamPatientView(world, row)) } }
  },
  '/earlyWarningSetting/update': saveSetting,
  '/earlyWarningSetting/delete': ({ id }, context) => {
    checkRight(context, requireRow(warningSettingsIn(context.world), id).teamId)
    removeRows(warningSettingsIn(context.world), (setting) => setting.id === id)
    return {}
  },
})

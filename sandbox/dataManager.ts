import dayjs from 'dayjs'
import { requireRight } from './rights'
import { PATIENT, patientsIn, teamPatientId, teamPatientsIn } from './seed/patients'
import { qrCode } from './seed/pictures'
import { userOf } from './seed/users'
import { control, requireRow, refuse, serve } from './serve'
import { newId } from './world'

const CARD_NAMES = { IdCard: '身份证', Passport: '护照', HospitalNumber: '我院住院号' }

export const dataManager = serve(
  {
    '/team/addPatient': ({ teamId = '', name, idCardType, idCard, sex, birthday, phoneNo }, context) => {
      const { world } = context
      requireRight(context, teamId, 'AddPatient', '您没有添加患者的权限')
      if (!name || !idCardType || !idCard || !sex || !birthday || !phoneNo) refuse(-400, '请完善患者信息')
      if (patientsIn(world).some((patient) => patient.idCard === idCard)) refuse(-409, '该证件号码已存在')

      const id = newId(world, 'patient')
      const now = Date.now()
      patientsIn(world).push({
        id,
        name,
        sex,
        idCard,
        phoneNo,
        idCardTypeDesc: CARD_NAMES[idCardType],
        birthday: birthday.slice(0, 10),
        age: dayjs().diff(birthday, 'year'),
        filingStatusDesc: '未上传',
        course: { disease: '', treatments: [], drugs: [] },
        diagnosedAt: now,
      })
      teamPatientsIn(world).push({
        id: teamPatientId(id, teamId),
        teamId,
        patientId: id,
        status: 'Bind',
        groupIds: [],
        supervisorUserIds: [],
        createdAt: now,
        auditedAt: now,
      })
      return {}
    },
  },
  {
    title: '数据管理',
    controls: {
      uploadCode: control(
        '生成患者的病历上传二维码',
        { user: 'doctor', patient: PATIENT.lung as string },
        ({ user, patient }, world) => {
          const { id } = requireRow(patientsIn(world), patient)
          const text = `${world.origin}/?dPatientId=${id}&dUserId=${userOf(world, user).id}`
          return { text, picture: qrCode(world, text) }
        },
      ),
    },
  },
)

import type { Locator, Page, Response } from '@playwright/test'
import { patientsIn } from '../../sandbox/seed/patients'
import type { World } from '../../sandbox/world'

interface Owned {
  patientId?: string
  patient?: { id?: string }
}

/** Watches the records that a page loads. The returned function names the patient, if all records are about one. */
export function watchOwner(page: Page, world: World) {
  const records: Promise<Owned | undefined>[] = []
  const listen = (response: Response) => {
    if (response.url().includes('/api/'))
      records.push(
        response.json().then(
          ({ data }) => data,
          () => undefined,
        ),
      )
  }
  page.on('response', listen)

  return async function ownerOf(query: object = {}) {
    page.off('response', listen)
    const loaded = (await Promise.all(records)).map((record) => record?.patientId ?? record?.patient?.id)
    const asked = JSON.stringify(query)
    const owners = patientsIn(world).filter(({ id }) => loaded.includes(id) || asked.includes(`"${id}"`))
    return owners.length === 1 ? owners[0]?.name : undefined
  }
}

/** Whether the title bar shows the patient's whole name. */
export const namesInBar = (screen: Locator, owner: string) =>
  screen.locator('header.navbar').evaluateAll((bars, name) => {
    const parts = bars.flatMap((bar) => [...bar.querySelectorAll('*')])
    const place = parts.filter((part) => part.textContent?.includes(name)).at(-1)
    return !!place && place.scrollWidth <= place.clientWidth + 1
  }, owner)

import type { DataOf } from '@/common/server/endpoints'
import { storage } from '@/common/storage'

type Order = NonNullable<DataOf<'/trade/get'>>

declare module '@/common/storage' {
  interface StorageKeys {
    /**
     * By the order's id: the prescription that was written here, and the one in whose place it was. A refused one without
     * an order stands for itself.
     */
    newVersions: Record<string, { id: string; former: string }>
  }
}

const versions = () => storage.get('newVersions') ?? {}

/** Remembers what was written in the place of a refused prescription. */
export function noteRewrittenPrescription(
  { id: orderId, prescription }: Pick<Order, 'id' | 'prescription'>,
  id: string,
) {
  if (!prescription) return
  const known = versions()[orderId]
  // Several may have been written since the refusal.
  const former = known?.id === prescription.id ? known.former : prescription.id
  storage.set('newVersions', { ...versions(), [orderId]: { id, former } })
}

/** What was written here in the place of a prescription without an order. */
export const newVersionOf = (id: string) => versions()[id]?.id

export function forgetRewrittenPrescription(orderId = '') {
  const { [orderId]: known, ...others } = versions()
  if (known) storage.set('newVersions', Object.keys(others).length ? others : undefined)
}

/**
 * Until the new prescription is signed, the server may go on naming the refused one. Any other that it names is newer, and
 * once the new one is signed, the next takes its place.
 */
export function applyRewrittenPrescription(order: Order) {
  const known = versions()[order.id]
  if (!known) return
  const { id, status } = order.prescription ?? {}
  if (id === known.former) order.prescription = { id: known.id, status: 'Init' }
  else if (id !== known.id || status !== 'Init') forgetRewrittenPrescription(order.id)
}

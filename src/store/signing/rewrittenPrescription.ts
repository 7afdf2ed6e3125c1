import type { DataOf } from '@/common/server/endpoints'
import { storage } from '@/common/storage'

type Order = NonNullable<DataOf<'/trade/get'>>

declare module '@/common/storage' {
  interface StorageKeys {
    /**
     * The prescriptions written here to replace refused ones, by the order's id: `id` is the new one, `former` the
     * refused one. Without an order, the key is the refused prescription's own id.
     */
    newVersions: Record<string, { id: string; former: string }>
  }
}

const versions = () => storage.get('newVersions') ?? {}

/** Remembers which prescription replaces a refused one. */
export function noteRewrittenPrescription(
  { id: orderId, prescription }: Pick<Order, 'id' | 'prescription'>,
  id: string,
) {
  if (!prescription) return
  const known = versions()[orderId]
  // If the new prescription is replaced in turn, `former` stays the refused one.
  const former = known?.id === prescription.id ? known.former : prescription.id
  storage.set('newVersions', { ...versions(), [orderId]: { id, former } })
}

/** The id of the prescription that replaces a refused one without an order. */
export const newVersionOf = (id: string) => versions()[id]?.id

export function forgetRewrittenPrescription(orderId = '') {
  const { [orderId]: known, ...others } = versions()
  if (known) storage.set('newVersions', Object.keys(others).length ? others : undefined)
}

/**
 * Puts the new prescription into an order that still names the refused one, as the server may do until the new one is
 * signed. Once the order names a third prescription, or the new one is signed, the replacement is forgotten.
 */
export function applyRewrittenPrescription(order: Order) {
  const known = versions()[order.id]
  if (!known) return
  const { id, status } = order.prescription ?? {}
  if (id === known.former) order.prescription = { id: known.id, status: 'Init' }
  else if (id !== known.id || status !== 'Init') forgetRewrittenPrescription(order.id)
}

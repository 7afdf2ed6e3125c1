/** The ids of the patient and the data manager in the QR code for uploading records. Undefined for other codes. */
export function readUploadCode(text = '') {
  if (!text.includes('dPatientId')) return undefined
  const [, ...query] = text.split('?')
  const values = new Map(
    query
      .join('?')
      .split('&')
      .map((piece) => {
        const [name, ...value] = piece.split('=')
        return [name, value.join('=')]
      }),
  )
  return { patientId: values.get('dPatientId'), userId: values.get('dUserId') }
}

const SHOWN = 3

/** Whom a question or a form is about: "石决明、陈广白、沈南星等14人". */
export function namesOf(rows: readonly { patient?: { name?: string } }[]) {
  const names = rows.slice(0, SHOWN).map(({ patient }) => patient?.name ?? '未命名患者')
  return names.join('、') + (rows.length > SHOWN ? `等${rows.length}人` : '')
}

import { ACCOUNTS, SIGN_IN_CODE } from '../sandbox/seed/accounts'

/** The port at which the app is served, in development and by `npm start`. */
export const PORT = Number(process.env.PORT || 41320)

/** Prints the app's address and the accounts to sign in with. */
export function announce(url: string) {
  const accounts = Object.values(ACCOUNTS).map(({ phoneNo, about }) => `    ${phoneNo}  ${about}`)
  console.log(`
  App               ${url}
  The other side    ${url}/sandbox/

  Accounts (the code is always ${SIGN_IN_CODE})
${accounts.join('\n')}
`)
}

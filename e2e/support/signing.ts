import type { App } from './app'

/** Ends the sandbox's signing page with one of its results, such as a signature. */
export const sign = ({ screen }: App, result = '签署成功') =>
  screen.frameLocator('iframe').getByRole('button', { name: result }).click()

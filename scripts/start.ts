import { startSandbox } from '../sandbox/server'
import { announce, PORT } from './announce'

const { url } = await startSandbox({ port: PORT, appDir: 'dist' })
announce(url)

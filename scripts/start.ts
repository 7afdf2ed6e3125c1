import { execSync } from 'node:child_process'
import { listen, startSandbox } from '../sandbox/server'
import { announce, PORT } from './announce'

// The port is taken before the build, which lasts half a minute.
const server = await listen(PORT).catch(() => {
  console.error(`Port ${PORT} can't be used: name another one in PORT.`)
  process.exit(1)
})
execSync('npx vite build --mode sandbox --logLevel warn', { stdio: 'inherit' })
const { url } = await startSandbox({ server, appDir: 'dist' })
announce(url)

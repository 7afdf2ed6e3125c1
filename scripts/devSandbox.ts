import { startSandbox } from '../sandbox/server'

const [port, origin] = process.argv.slice(2)
await startSandbox({ port: Number(port), origin })

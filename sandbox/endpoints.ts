import type { Path } from '@/common/endpoints'
import { captcha } from './captcha'
import { categoriesOf } from './categories'
import { faults } from './engine/faults'
import { metaDataOf } from './metaData'
import { objectStore } from './objectStore'
import type { Module } from './serve'
import { signIn } from './signIn'
import { socket } from './socket'
import { users } from './users'

// One line for each module, in the order of the alphabet.
// prettier-ignore
const features = [
  captcha,
  faults,
  objectStore,
  signIn,
  socket,
  users,
] as const

const all = [...features, metaDataOf(features), categoriesOf(features)] as const

export const modules: readonly Module[] = all

type Joined<Union> = (Union extends unknown ? (each: Union) => void : never) extends (all: infer All) => void
  ? All
  : never

/** Every module's controls, by name. */
export type Controls = Joined<NonNullable<(typeof all)[number]['controls']>>

type NoneOf<Paths extends never> = Paths

/** @public Fails the type check, naming the path, when the app declares one that no module serves. */
export type Unserved = NoneOf<Exclude<Path, keyof Joined<(typeof all)[number]['handlers']>>>

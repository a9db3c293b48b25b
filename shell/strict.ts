// The layer has the members of Electron's API that the application uses, and no others. One that is missing would be
// an `undefined` that fails somewhere else, or never; these classes make it say its own name at once.
import { EventEmitter } from 'node:events'

/** What the language, Node and test tools look for on any object. */
const ASKED_OF_EVERYTHING = new Set(['then', 'toJSON', 'inspect', 'nodeType', 'asymmetricMatch', '$$typeof'])

/** Stands at the end of a prototype chain, where the search for a missing member ends. */
function lastResort<T extends object>(target: T): T {
  return new Proxy(target, {
    get(_target, name, receiver) {
      if (name in target || typeof name === 'symbol' || ASKED_OF_EVERYTHING.has(name))
        return Reflect.get(target, name, receiver)
      const owner = typeof receiver === 'function' ? receiver.name : receiver.constructor.name
      throw new Error(`The desktop layer has no ${owner}.${name}`)
    },
  })
}

export class StrictEmitter extends EventEmitter {}
Object.setPrototypeOf(StrictEmitter.prototype, lastResort(EventEmitter.prototype))
Object.setPrototypeOf(StrictEmitter, lastResort(EventEmitter))

/** The same for an object that is no emitter. */
export function strict<T extends object>(name: string, members: T): T {
  return Object.setPrototypeOf(members, lastResort({ constructor: { name } }))
}

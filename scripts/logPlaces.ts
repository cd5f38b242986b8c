import { basename } from 'node:path'
import { parseSync } from 'rolldown/utils'
import type { Plugin } from 'vite'

type Node = { type: string; start: number; end: number; [key: string]: unknown }

/** Functions that write or send for others: their lines name the caller, which only the call stack knows. */
const forOthers = new Set(['emit', '_emitSend', '_log', 'log'])
const isNode = (value: unknown): value is Node => typeof (value as Node | null)?.type === 'string'
const isFunction = (value: unknown): boolean => isNode(value) && /Function/.test(value.type)

/** The name that a node gives to the function in it. */
function nameOf(node: Node): string | undefined {
  const named = node.type === 'FunctionDeclaration' ? node.id : isFunction(node.value) ? node.key : node.id
  const holdsFunction = node.type === 'FunctionDeclaration' || isFunction(node.value) || isFunction(node.init)
  return holdsFunction && isNode(named) ? String(named.name ?? named.value) : undefined
}

/**
 * Log lines name the function, file and line that wrote them. In the production build, where the call stack knows only
 * shortened names and one long line, every call of `vimo.log` carries its place.
 */
export function logPlaces(): Plugin {
  return {
    name: 'log-places',
    apply: 'build',
    enforce: 'pre',
    transform: {
      filter: { id: /\/www\/.*\.ts$/, code: 'vimo.log(' },
      handler(code, id) {
        const places: { at: number; place: string }[] = []
        const walk = (value: unknown, name: string): void => {
          if (Array.isArray(value)) for (const entry of value) walk(entry, name)
          else if (isNode(value)) {
            const inner = nameOf(value) ?? name
            const { callee } = value as { callee?: Node }
            if (value.type === 'CallExpression' && callee && !forOthers.has(inner))
              if (code.slice(callee.start, callee.end) === 'vimo.log') {
                const line = code.slice(0, callee.start).split('\n').length
                places.push({ at: callee.end, place: `${inner} @ ${basename(id)}:${line}` })
              }
            for (const child of Object.values(value)) if (typeof child === 'object') walk(child, inner)
          }
        }
        walk(parseSync(id, code).program, 'window')
        for (const { at, place } of places.sort((one, two) => two.at - one.at))
          code = `${code.slice(0, at)}.call(${JSON.stringify(place)}, ${code.slice(at + 1)}`
        return { code, map: null }
      },
    },
  }
}

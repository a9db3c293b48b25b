// A conversation that has grown too long is summed up by the agent, and what it was told of the site at its beginning is
// gone. It asks then whether there is something to add.
import type { HookCallback, HookCallbackMatcher } from '@anthropic-ai/claude-agent-sdk'

/**
 * The agent takes 10,000 characters of an answer and puts a longer one into a file, which lies outside the site. A piece
 * ends with a line, or at least with a whole character.
 */
const PEDACO = /.{1,9999}(?:\n|$)|.{1,10000}(?![\udc00-\udfff])/gs
const PEDACOS = 8

/** Gives the agent what `ler` answers each time its conversation has been summed up. */
export function aposCompactar(ler: () => Promise<string>): HookCallbackMatcher {
  let pedacos: Promise<readonly string[] | null>
  // All are asked at once, and their answers are joined in the order in which they come.
  const responder =
    (qual: number): HookCallback =>
    async entrada => {
      if (entrada.hook_event_name !== 'SessionStart' || entrada.source !== 'compact') return {}
      if (qual === 0) pedacos = ler().then(texto => texto.match(PEDACO))
      const additionalContext = (await pedacos)?.[qual]
      return additionalContext
        ? { hookSpecificOutput: { hookEventName: 'SessionStart', additionalContext } }
        : {}
    }
  return { hooks: Array.from({ length: PEDACOS }, (_, qual) => responder(qual)) }
}

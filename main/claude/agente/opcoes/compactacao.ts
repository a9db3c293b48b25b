// A conversation that has grown too long is summed up by the agent, and what it was told of the site at its beginning is
// gone. It asks then whether there is something to add.
import type { HookCallback, HookCallbackMatcher } from '@anthropic-ai/claude-agent-sdk'

/**
 * The agent takes 10,000 characters of one answer, and puts a longer one into a file outside the site. So the text is cut
 * into pieces, each after a line, or within a very long line at least after a whole character.
 */
const PEDACO = /.{1,9999}(?:\n|$)|.{1,10000}(?![\udc00-\udfff])/gs
const PEDACOS = 8

/** Gives the agent what `ler` answers each time its conversation has been summed up. */
export function aposCompactar(ler: () => Promise<string>): HookCallbackMatcher {
  let pedacos: Promise<readonly string[] | null>
  // The agent calls all hooks at once and in their order, so the first one reads for all. It joins their answers as they come.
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

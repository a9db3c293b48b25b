import type { Cdp } from './cdp'

interface Evaluation {
  result: { value?: unknown }
  exceptionDetails?: { text: string; exception?: { description?: string } }
}

/** The value of an expression in a page, awaited there. What the page throws is thrown here. */
export async function evaluate(cdp: Cdp, expression: string, options: object = {}): Promise<unknown> {
  const { result, exceptionDetails } = await cdp.send<Evaluation>('Runtime.evaluate', {
    expression,
    awaitPromise: true,
    returnByValue: true,
    ...options,
  })
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
  return result.value
}

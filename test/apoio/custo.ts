/** What a step costs the processor, in milliseconds. How busy the machine is with other things makes no difference. */
export function custoDe(passo: () => unknown): number {
  const antes = process.cpuUsage()
  passo()
  const { user, system } = process.cpuUsage(antes)
  return (user + system) / 1_000
}

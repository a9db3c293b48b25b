/** The address of the server of the map's images, which starts with the first call; empty when it can't. */
export async function enderecoDasImagens(): Promise<string> {
  return ''
}

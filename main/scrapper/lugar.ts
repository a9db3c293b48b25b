/** What the place at a point of the map is called; empty when nobody knows. */
export async function nomeDoLugar(lat: number, lng: number): Promise<string> {
  throw new Error(`por fazer: ${lat}, ${lng}`)
}

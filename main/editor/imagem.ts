/** A picture of the site as a data URL, for the page editor to show. Null for anything else. */
export const imagemDoProjeto = async (_realRoot: string, _src: string): Promise<{ dataUrl: string } | null> =>
  null

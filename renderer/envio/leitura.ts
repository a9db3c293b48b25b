/**
 * Reads files in the browser, as a data URL or as bare base64, and checks pictures by decoding
 * them; the other two functions build on this one, which rejects when the reader fails.
 */
export function lerDataUrl(arquivo: Blob): Promise<string> {
  return new Promise((lido, falhou) => {
    const leitor = new FileReader()
    leitor.onload = () => lido(leitor.result as string)
    leitor.onerror = () => falhou(new Error('não deu para ler o arquivo'))
    leitor.readAsDataURL(arquivo)
  })
}

/** Whether a browser can show a picture to its end. */
export async function daParaVer(imagem: Blob): Promise<boolean> {
  try {
    if (imagem.type === 'image/svg+xml') {
      // An SVG blob has no bitmap decoder behind `createImageBitmap`, so it is drawn through an
      // image element.
      const desenho = new Image()
      desenho.src = await lerDataUrl(imagem)
      await desenho.decode()
    } else (await createImageBitmap(imagem)).close()
    return true
  } catch {
    return false
  }
}

export async function lerBase64(arquivo: Blob): Promise<string> {
  const url = await lerDataUrl(arquivo)
  // Cuts behind the first comma: "data:text/plain;base64,SGk=" leaves "SGk=".
  return url.slice(url.indexOf(',') + 1)
}

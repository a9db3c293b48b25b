export function lerDataUrl(arquivo: Blob): Promise<string> {
  return new Promise((lido, falhou) => {
    const leitor = new FileReader()
    leitor.onload = () => lido(leitor.result as string)
    leitor.onerror = () => falhou(new Error('não deu para ler o arquivo'))
    leitor.readAsDataURL(arquivo)
  })
}

/** Whether a browser shows the picture. A photograph that only lacks its last bytes still looks whole. */
export async function daParaVer(imagem: Blob): Promise<boolean> {
  try {
    const vista = new Image()
    vista.src = await lerDataUrl(imagem)
    await vista.decode()
    return true
  } catch {
    return false
  }
}

export async function lerBase64(arquivo: Blob): Promise<string> {
  const url = await lerDataUrl(arquivo)
  return url.slice(url.indexOf(',') + 1)
}

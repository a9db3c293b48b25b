export function lerDataUrl(arquivo: Blob): Promise<string> {
  return new Promise((lido, falhou) => {
    const leitor = new FileReader()
    leitor.onload = () => lido(leitor.result as string)
    leitor.onerror = () => falhou(new Error('nao deu para ler o arquivo'))
    leitor.readAsDataURL(arquivo)
  })
}

export async function lerBase64(arquivo: Blob): Promise<string> {
  const url = await lerDataUrl(arquivo)
  return url.slice(url.indexOf(',') + 1)
}

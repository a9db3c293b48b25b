/*
 * Sends the picked or dropped files one after another, tells of those that fail as it goes, and
 * ends with a single notice for those that were stored. The count in `feitos` serves both as the
 * progress shown and as the lock on the area. The caller hears once per batch, with the last
 * success, and not at all if nothing was stored.
 */
import { useState } from 'react'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { avisar } from '../avisos/avisos'
import { AreaDeEnvio } from './AreaDeEnvio'
import { type Destino, enviar } from './envio'

type Props = Pick<Destino, 'pasta' | 'original'> &
  Partial<Pick<Destino, 'aceita'>> & {
    projeto: ProjectSummary
    rotulo?: string
    /** Gets the last file stored, and where the site's pages find it. */
    onEnviado: (arquivo: File, endereco: string) => void
  }

/** Sends files into a folder of the site. */
export function Upload(props: Props) {
  const { projeto, pasta, original, aceita = 'image/*', rotulo = 'enviar arquivo', onEnviado } = props
  /** How many are done; null while none are on their way. */
  const [feitos, setFeitos] = useState<number | null>(null)

  async function enviarTodos(arquivos: readonly File[]) {
    const enviados: { arquivo: File; caminho: string; endereco: string }[] = []
    // A refusal comes back with `ok` false and a failed read throws; either way the loop goes on
    // to the next file.
    for (const [i, arquivo] of arquivos.entries()) {
      setFeitos(i)
      try {
        const enviado = await enviar(arquivo, { projectId: projeto.id, pasta, aceita, original })
        if (enviado.ok) enviados.push({ ...enviado, arquivo })
        else avisar(`${arquivo.name}: ${enviado.motivo}`, 'erro')
      } catch {
        avisar(`não deu para ler ${arquivo.name}`, 'erro')
      }
    }
    // This comes before the early return, so the area opens again even when no file was stored.
    setFeitos(null)
    const ultimo = enviados.at(-1)
    if (!ultimo) return
    const quantos = enviados.length
    const feito = quantos === 1 ? `${ultimo.caminho} enviado` : `${quantos} arquivos enviados para ${pasta}`
    avisar(feito, 'ok', 'envio')
    onEnviado(ultimo.arquivo, ultimo.endereco)
  }

  return (
    <AreaDeEnvio
      rotulo={rotulo}
      dica={feitos === null ? `ou arraste aqui — vai para ${pasta}/` : `enviando ${feitos}…`}
      aceita={aceita}
      ocupado={feitos !== null}
      onArquivos={enviarTodos}
    />
  )
}

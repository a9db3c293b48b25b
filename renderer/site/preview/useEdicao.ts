/*
 * Switches the edit mode on and off and passes what happens in the running page on to the column.
 * The mode goes from 'desligado' to 'pedido' while the preview is asked, and to 'ligado' only when
 * it agrees. Events from the preview then choose, type into or close what the column shows.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import type { EventoDeEdicao } from '../../../shared/registros/preview'
import { avisar } from '../../base/avisos/avisos'
import { Coluna } from '../editor/coluna'

type Opcoes = { projectId: string; rodando: boolean; aoMudarDisco: () => void }

/** The edit mode, in which the person points at what they want to change in the running site itself. */
export function useEdicao({ projectId, rodando, aoMudarDisco }: Opcoes) {
  const [modo, setModo] = useState<'desligado' | 'pedido' | 'ligado'>('desligado')
  // The initialiser runs once, so one column lives as long as the component does.
  const [coluna] = useState(() => new Coluna(projectId))
  const desligado = modo === 'desligado'

  // However it ends, and also when the site is left, the preview is told: once the column's last changes are made.
  useEffect(() => {
    // Going from 'pedido' to 'ligado' leaves `desligado` false, so the cleanup below doesn't run
    // in between and end the mode just granted.
    if (desligado) return
    return () => void coluna.naVez(() => mivo.preview.modoEdicao(projectId, false)).catch(() => undefined)
  }, [desligado, projectId, coluna])

  function sairDaEdicao() {
    setModo('desligado')
    coluna.escolher(null)
  }

  async function alternarEdicao() {
    // A second press while the answer is still awaited also takes the request back.
    if (!desligado) return sairDaEdicao()
    if (!rodando) return avisar('rode o site primeiro — o editor trabalha no que está na tela', 'erro')
    setModo('pedido')
    const resposta = await coluna.naVez(() => mivo.preview.modoEdicao(projectId, true)).catch(() => null)
    // The person may have left the mode during the wait; then it stays 'desligado' in spite of the
    // yes.
    if (resposta?.ok) return setModo(atual => (atual === 'pedido' ? 'ligado' : atual))
    sairDaEdicao()
    avisar(resposta?.motivo ?? 'não consegui abrir o editor nesta página', 'erro')
  }

  const aoEditar = useEffectEvent((evento: EventoDeEdicao) => {
    switch (evento.tipo) {
      case 'recusado':
        avisar(evento.motivo, 'erro')
        return sairDaEdicao()
      case 'fechando':
        return sairDaEdicao()
      case 'selecionado':
        // A click outside the sections clears the choice, and a section itself has the empty path.
        return coluna.escolher(
          evento.alvo === 'fora'
            ? null
            : {
                secao: evento.secao,
                caminho: evento.alvo === 'secao' ? [] : evento.caminho,
                tagVista: evento.tag,
              },
        )
      case 'digitando':
        return coluna.digitar(evento.onde, evento.texto)
      case 'aplicado':
        // This runs before `ok` is looked at, so the files are read as possibly changed after a
        // failure too.
        aoMudarDisco()
        if (!evento.ok) {
          if (evento.acao === 'texto') coluna.recusarDigitado()
          avisar(evento.motivo ?? 'não deu', 'erro')
        } else avisar(evento.acao === 'mover' ? 'seção movida' : 'texto atualizado')
    }
  })
  useEffect(() => mivo.preview.onEdicao(evento => aoEditar(evento)), [])

  return { modoEdicao: modo === 'ligado', coluna, alternarEdicao, sairDaEdicao }
}

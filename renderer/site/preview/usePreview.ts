import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { AgentEvent } from '../../../shared/registros/agente'
import type { SelecaoDoPreview } from '../../../shared/registros/preview'
import type { EtapaDoDev, ProjectSummary } from '../../../shared/registros/sites'
import { avisar } from '../../base/avisos/avisos'
import { useLugar } from '../../base/controles/lugar'
import { comProgramas, usePerguntando } from '../programas'
import type { LarguraId } from './larguras'
import { useEdicao } from './useEdicao'
import { useFerramenta } from './useFerramenta'

/** How long the first page may take before the person is told that none has come. */
const PACIENCIA_MS = 15_000

type Opcoes = {
  site: ProjectSummary
  /** The Studio or a wide panel lies where the site would be. */
  coberto: boolean
  /** An element was picked with the inspector. */
  aoEscolher: (cssPath: string) => void
  /** The site's files may have changed. */
  aoMudarDisco: () => void
}

export type Preview = ReturnType<typeof usePreview>

/** Runs the open site, and keeps its native view over the frame in the preview column. */
export function usePreview({ site, aoEscolher, aoMudarDisco, ...opcoes }: Opcoes) {
  const coberto = usePerguntando(site.id) || opcoes.coberto
  const [servidor, setServidor] = useState<'parado' | 'subindo' | 'rodando'>('parado')
  const [etapa, setEtapa] = useState<EtapaDoDev | null>(null)
  /** Null lets the main process choose. */
  const [porta, setPorta] = useState<number | null>(null)
  const [largura, setLargura] = useState<LarguraId>('cheio')
  /** What the preview shows since the site was started: a page of it, or null for an address that is none. */
  const [pagina, setPagina] = useState<string | null>()
  const [inspecionando, setInspecionando] = useState(false)
  const moldura = useRef<HTMLDivElement>(null)
  const rodando = servidor === 'rodando'
  const esperando = rodando && pagina === undefined
  const [calado, setCalado] = useState(false)
  useEffect(() => {
    if (!esperando) return
    const espera = setTimeout(() => setCalado(true), PACIENCIA_MS)
    return () => {
      clearTimeout(espera)
      setCalado(false)
    }
  }, [esperando])
  const { sairDaEdicao, ...edicao } = useEdicao({ projectId: site.id, rodando, aoMudarDisco })
  const ferramenta = useFerramenta(moldura)

  useLugar(moldura, rodando && !calado && !ferramenta.ferramentaAberta && !coberto, mivo.preview.setBounds)
  useLugar(moldura, ferramenta.ferramentaAberta && !coberto, mivo.ferramentas.bounds)

  const saiu = useRef(false)
  useEffect(
    () => () => {
      saiu.current = true
    },
    [],
  )

  async function rodar() {
    setServidor('subindo')
    setPagina(undefined)
    let falha = 'o preview não subiu — veja a saída'
    const iniciado = await comProgramas(site.id, () => mivo.dev.start(site.id, porta)).catch(erro => {
      if (erro.message === 'E_SCHEMA') falha = 'a porta vai de 1024 a 65535'
      return { running: false, port: porta }
    })
    // The person may have left the site meanwhile.
    if (saiu.current) return
    if (!iniciado) return setServidor('parado')
    const { running, port } = iniciado
    setPorta(port)
    setServidor(running ? 'rodando' : 'parado')
    if (!running) avisar(falha, 'erro')
  }

  function parou() {
    setServidor('parado')
    setInspecionando(false)
    sairDaEdicao()
  }

  function inspecionar(ligado: boolean) {
    setInspecionando(ligado)
    void mivo.preview.setInspectMode(ligado)
  }

  async function abrirNoNavegador() {
    const resposta = await mivo.preview.openExternal(site.id)
    if (!resposta.ok) avisar(resposta.motivo || 'não deu para abrir no navegador', 'erro')
  }

  function discoMudou() {
    aoMudarDisco()
    // Files that are served as they are have nobody to tell the page of a change.
    if (rodando && site.tipo === 'estatico') void mivo.preview.reload()
  }

  /** The files are those of an earlier checkpoint, which may not have the page that is shown. */
  async function voltouNoTempo() {
    const paginas = await mivo.paginas.listar(site.id).catch(() => [])
    const [entrada] = paginas
    if (pagina && entrada && paginas.every(({ rel }) => rel !== pagina))
      await mivo.paginas.abrir(site.id, entrada.rel).catch(() => undefined)
    discoMudou()
  }

  const aoSelecionar = useEffectEvent(({ cssPath }: SelecaoDoPreview) => {
    inspecionar(false)
    aoEscolher(cssPath)
  })
  const aoMudarEtapa = useEffectEvent((etapa: EtapaDoDev) => {
    // That a site has never run is nothing to tell.
    setEtapa(atual => (etapa.passo === 'parado' && !atual ? null : etapa))
    // The site may have been started on an earlier visit.
    if (etapa.passo === 'instalando' || etapa.passo === 'subindo') setServidor('subindo')
    if (etapa.passo === 'parado' || etapa.passo === 'falhou') parou()
    if (etapa.passo !== 'no-ar') return
    setServidor('rodando')
    setPorta(etapa.porta)
    if (etapa.pagina === undefined) return
    setPagina(etapa.pagina)
    if (etapa.pagina !== pagina) edicao.coluna.esquecer()
    // Each page begins without the inspector.
    setInspecionando(false)
    aoMudarDisco()
  })
  const aoOuvirAgente = useEffectEvent(({ type }: AgentEvent) => {
    if (type === 'resultado') discoMudou()
  })
  useEffect(() => mivo.preview.onSelection(selecao => aoSelecionar(selecao)), [])
  useEffect(() => mivo.dev.onEtapa(etapa => aoMudarEtapa(etapa)), [])
  useEffect(() => mivo.agent.onEvent(evento => aoOuvirAgente(evento)), [])

  return {
    ...edicao,
    ...ferramenta,
    etapa,
    porta,
    setPorta,
    largura,
    setLargura,
    moldura,
    rodando,
    subindo: servidor === 'subindo',
    carregou: pagina !== undefined,
    /** The site runs, and for a while no page of it has come. */
    calado,
    inspecionando,
    alternarInspetor: () => inspecionar(!inspecionando),
    rodar: () => void rodar(),
    alternarDev: () => void (rodando ? mivo.dev.stop(site.id).then(parou) : rodar()),
    discoMudou,
    voltouNoTempo,
    recarregar: () => void mivo.preview.reload(),
    abrirNoNavegador: () => void abrirNoNavegador(),
  }
}

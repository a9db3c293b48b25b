import type { Envio } from '../../shared/contrato'
import { MODELOS } from '../../shared/modelos'
import type { ConexaoDoRegistro } from '../../shared/registros/conexoes'
import { operacoes, type Ponte, semResposta, semVazios, so } from './operacoes'

/** What the page may ask of a site, without the site that it asks about. */
type DoSite<P extends 'DEPLOY_SAVE_TARGET' | 'MEMORIA_BRIEFING' | 'SETTINGS_SET'> = Omit<
  Envio<P>,
  'projectId'
>

/**
 * Everything that the page can do beyond itself. It names sites, leads, models and folders by their ids, and never
 * gives a path or an address that the main process can find by itself; secrets go in and don't come out.
 */
export function criarApi(ponte: Ponte) {
  const { envia, pede, repassa, ouve } = operacoes(ponte)

  return {
    theme: {
      get: pede('THEME_GET'),
      set: pede('THEME_SET', 'preference'),
      onChanged: ouve('THEME_CHANGED'),
    },

    secrets: {
      status: pede('SECRETS_STATUS'),
      set: pede('SECRETS_SET', 'key', 'value'),
      clear: semResposta(pede('SECRETS_CLEAR', 'key')),
      onModeChanged: ouve('SECRETS_MODE_CHANGED'),
    },

    credentials: {
      status: pede('CREDENTIALS_STATUS'),
      useSubscription: pede('CREDENTIALS_USE_SUBSCRIPTION'),
      diagnostico: pede('CREDENTIALS_DIAGNOSTICO'),
      abrirLogin: pede('CREDENTIALS_ABRIR_LOGIN'),
    },

    acervo: {
      estado: pede('ACERVO_ESTADO'),
      atualizar: pede('ACERVO_ATUALIZAR'),
      abrir: pede('ACERVO_ABRIR'),
      apagar: pede('ACERVO_APAGAR'),
    },

    layout: {
      get: pede('LAYOUT_GET'),
      set: pede('LAYOUT_SET', 'chatW'),
    },

    projects: {
      preparar: pede('PROJECTS_PREPARAR', 'projectId'),
      list: pede('PROJECTS_LIST'),
      pickFolder: pede('PROJECTS_PICK_FOLDER', 'nome', 'logo', 'onde'),
      abrir: pede('PROJECTS_ABRIR', 'alvo', 'nome', 'logo'),
      remover: pede('PROJECTS_REMOVER', 'projectId'),
      exportar: pede('PROJECTS_EXPORTAR', 'projectId'),
      create: pede('PROJECTS_CREATE', 'name'),
      reveal: semResposta(pede('PROJECTS_REVEAL', 'projectId')),
      openInVscode: pede('PROJECTS_OPEN_IN_VSCODE', 'projectId'),
      checkpoints: pede('PROJECTS_CHECKPOINTS', 'projectId'),
      rollback: semResposta(pede('PROJECTS_ROLLBACK', 'projectId', 'sha')),
    },

    agent: {
      send: semResposta(pede('AGENT_SEND', 'projectId', 'text')),
      interrupt: semResposta(pede('AGENT_INTERRUPT', 'projectId')),
      uso: pede('AGENT_USO', 'projectId'),
      historico: pede('AGENT_HISTORICO', 'projectId'),
      novaConversa: pede('AGENT_NOVA_CONVERSA', 'projectId'),
      onEvent: ouve('AGENT_EVENT'),
      onLedger: ouve('AGENT_LEDGER'),
    },

    approvals: {
      respond: semResposta(pede('APPROVALS_RESPOND', 'id', 'answer')),
      onRequested: ouve('APPROVALS_REQUESTED'),
      onSettled: ouve('APPROVALS_SETTLED'),
    },

    dev: {
      start: pede('DEV_START', 'projectId', 'port'),
      stop: semResposta(pede('DEV_STOP', 'projectId')),
      onLog: ouve('DEV_LOG'),
      onEtapa: ouve('DEV_ETAPA'),
    },

    preview: {
      setBounds: semResposta(repassa('PREVIEW_SET_BOUNDS')),
      hide: semResposta(pede('PREVIEW_HIDE')),
      modoEdicao: pede('PREVIEW_MODO_EDICAO', 'projectId', 'on'),
      reload: semResposta(pede('PREVIEW_RELOAD')),
      openExternal: pede('PREVIEW_OPEN_EXTERNAL', 'projectId'),
      setInspectMode: semResposta(pede('PREVIEW_SET_INSPECT_MODE', 'on')),
      onSelection: ouve('PREVIEW_SELECTION'),
      onEdicao: ouve('PREVIEW_EDICAO'),
    },

    atualizacao: {
      estado: pede('ATUALIZACAO_ESTADO'),
      procurar: pede('ATUALIZACAO_PROCURAR'),
      baixar: pede('ATUALIZACAO_BAIXAR'),
      instalar: pede('ATUALIZACAO_INSTALAR', 'semInterromper'),
      onMudou: ouve('ATUALIZACAO_MUDOU'),
    },

    settings: {
      get: pede('SETTINGS_GET', 'projectId'),
      set: (projectId: string, mudanca: DoSite<'SETTINGS_SET'>) =>
        envia('SETTINGS_SET', { ...mudanca, projectId }),
      modelos: async () => MODELOS,
    },

    skills: {
      catalogo: pede('SKILLS_CATALOGO'),
      list: pede('SKILLS_LIST', 'projectId'),
      toggle: semResposta(pede('SKILLS_TOGGLE', 'projectId', 'skillId', 'on')),
    },

    biblioteca: {
      kits: pede('BIBLIOTECA_KITS'),
      salvarKit: semResposta(repassa('BIBLIOTECA_SALVAR_KIT')),
      removerKit: semResposta(pede('BIBLIOTECA_REMOVER_KIT', 'id')),
      aplicarKit: pede('BIBLIOTECA_APLICAR_KIT', 'id'),
      blocos: pede('BIBLIOTECA_BLOCOS'),
      salvarBloco: pede('BIBLIOTECA_SALVAR_BLOCO', 'projectId', 'nome', 'indice'),
      removerBloco: semResposta(pede('BIBLIOTECA_REMOVER_BLOCO', 'id')),
      inserirBloco: pede('BIBLIOTECA_INSERIR_BLOCO', 'projectId', 'id'),
      assets: pede('BIBLIOTECA_ASSETS', 'termo'),
      baixados: pede('BIBLIOTECA_BAIXADOS'),
      baixar: pede('BIBLIOTECA_BAIXAR', 'id', 'familia'),
      baixarPeca: (peca: Envio<'BIBLIOTECA_BAIXAR_PECA'>) =>
        envia(
          'BIBLIOTECA_BAIXAR_PECA',
          so(peca, 'id', 'nome', 'tipo', 'tags', 'autor', 'markup', 'css', 'licenca', 'fonte'),
        ),
      removerBaixado: pede('BIBLIOTECA_REMOVER_BAIXADO', 'id'),
      prateleiras: pede('BIBLIOTECA_PRATELEIRAS'),
      inserirAsset: pede('BIBLIOTECA_INSERIR_ASSET', 'projectId', 'id'),
      inserirPeca: pede('BIBLIOTECA_INSERIR_PECA', 'projectId', 'id', 'markup'),
      referencia: pede('BIBLIOTECA_REFERENCIA', 'projectId', 'nome', 'dataUrl'),
    },

    editor: {
      secoes: pede('EDITOR_SECOES', 'projectId'),
      blocos: pede('EDITOR_BLOCOS'),
      mover: (projectId: string, de: number, para: number) =>
        envia('EDITOR_SECAO', { projectId, op: 'mover', de, para }),
      duplicar: (projectId: string, indice: number) =>
        envia('EDITOR_SECAO', { projectId, op: 'duplicar', indice }),
      remover: (projectId: string, indice: number) =>
        envia('EDITOR_SECAO', { projectId, op: 'remover', indice }),
      inserir: (projectId: string, blocoId: string, depoisDe: number | null) =>
        envia('EDITOR_SECAO', { projectId, op: 'inserir', blocoId, indice: depoisDe }),
      texto: pede('EDITOR_TEXTO', 'projectId', 'antigo', 'novo'),
      elementos: pede('EDITOR_ELEMENTOS', 'projectId', 'secao'),
      moverElemento: pede('EDITOR_MOVER_ELEMENTO', 'projectId', 'secao', 'de', 'para'),
      removerElemento: pede('EDITOR_REMOVER_ELEMENTO', 'projectId', 'secao', 'indice'),
      inserirElemento: pede('EDITOR_INSERIR_ELEMENTO', 'projectId', 'secao', 'blocoId', 'depoisDe'),
      textoDoElemento: pede('EDITOR_TEXTO_DO_ELEMENTO', 'projectId', 'secao', 'indice', 'texto'),
      atributo: pede('EDITOR_ATRIBUTO', 'projectId', 'secao', 'indice', 'nome', 'valor'),
      estilo: pede('EDITOR_ESTILO', 'projectId', 'seletor', 'prop', 'valor', 'valorAtual'),
      arvore: pede('EDITOR_ARVORE', 'projectId'),
      no: pede('EDITOR_NO', 'projectId', 'secao', 'caminho'),
      textoNo: pede('EDITOR_TEXTO_NO', 'projectId', 'secao', 'caminho', 'texto'),
      atributoNo: pede('EDITOR_ATRIBUTO_NO', 'projectId', 'secao', 'caminho', 'nome', 'valor', 'junto'),
      opNo: (
        projectId: string,
        secao: number,
        caminho: number[],
        op: Envio<'EDITOR_OP_NO'>['op'],
        delta = 0,
      ) => envia('EDITOR_OP_NO', { projectId, secao, caminho, op, delta }),
      estiloNo: pede('EDITOR_ESTILO_NO', 'projectId', 'secao', 'caminho', 'props'),
      imagem: pede('EDITOR_IMAGEM', 'projectId', 'src'),
    },

    scrapper: {
      estado: pede('SCRAPPER_ESTADO'),
      nichos: pede('SCRAPPER_NICHOS'),
      estimar: repassa('SCRAPPER_ESTIMAR'),
      buscar: repassa('SCRAPPER_BUSCAR'),
      buscaParar: pede('SCRAPPER_BUSCA_PARAR'),
      palco: repassa('SCRAPPER_PALCO'),
      onProgresso: ouve('SCRAPPER_PROGRESSO'),
      leads: pede('SCRAPPER_LEADS'),
      abrir: semVazios(pede('SCRAPPER_ABRIR', 'id', 'alvo', 'texto')),
      hero: pede('SCRAPPER_HERO', 'id'),
      heroCelular: (id: string) => envia('SCRAPPER_HERO', { id, celular: true }),
      scan: pede('SCRAPPER_SCAN', 'id', 'refazer'),
      scanLote: pede('SCRAPPER_SCAN_LOTE', 'ids'),
      scanParar: pede('SCRAPPER_SCAN_PARAR'),
      onScanProgresso: ouve('SCRAPPER_SCAN_PROGRESSO'),
      projeto: pede('SCRAPPER_PROJETO', 'id'),
      abordagem: pede('SCRAPPER_ABORDAGEM', 'id', 'canal'),
      abordagemLote: pede('SCRAPPER_ABORDAGEM_LOTE', 'ids', 'canal'),
      abordagemParar: pede('SCRAPPER_ABORDAGEM_PARAR'),
      onAbordagemProgresso: ouve('SCRAPPER_ABORDAGEM_PROGRESSO'),
      zapEstado: pede('SCRAPPER_ZAP_ESTADO'),
      zapAbrir: pede('SCRAPPER_ZAP_ABRIR', 'bounds'),
      zapFechar: pede('SCRAPPER_ZAP_FECHAR'),
      zapSair: pede('SCRAPPER_ZAP_SAIR'),
      zapEnviarUm: pede('SCRAPPER_ZAP_ENVIAR_UM', 'id'),
      zapIniciar: (ids: string[], intervalo?: { min: number; max: number }) =>
        envia('SCRAPPER_ZAP_INICIAR', {
          ids,
          ...(intervalo && {
            intervaloMin: Math.round(intervalo.min),
            intervaloMax: Math.round(intervalo.max),
          }),
        }),
      zapParar: pede('SCRAPPER_ZAP_PARAR'),
      onZapProgresso: ouve('SCRAPPER_ZAP_PROGRESSO'),
      moldeLer: pede('SCRAPPER_MOLDE_LER'),
      moldeGravar: repassa('SCRAPPER_MOLDE_GRAVAR'),
      apagar: pede('SCRAPPER_APAGAR', 'ids'),
      lugar: pede('SCRAPPER_LUGAR', 'lat', 'lng'),
      chave: pede('SCRAPPER_CHAVE', 'chave'),
      testar: pede('SCRAPPER_TESTAR'),
      csv: pede('SCRAPPER_CSV'),
    },

    mercado: {
      estado: pede('MERCADO_ESTADO'),
      sincronizar: pede('MERCADO_SINCRONIZAR'),
      onProgresso: ouve('MERCADO_PROGRESSO'),
      assets: repassa('MERCADO_ASSETS'),
      peca: pede('MERCADO_PECA', 'id'),
      modelosEstado: pede('MERCADO_MODELOS_ESTADO'),
      vistoriarModelos: pede('MERCADO_VISTORIAR_MODELOS'),
      sincronizarModelos: pede('MERCADO_SINCRONIZAR_MODELOS'),
      onModelosProgresso: ouve('MERCADO_MODELOS_PROGRESSO'),
      modelos: repassa('MERCADO_MODELOS'),
      autor: pede('MERCADO_AUTOR', 'id'),
      previa: pede('MERCADO_PREVIA', 'id', 'bounds'),
      previaBounds: semResposta(repassa('MERCADO_PREVIA_BOUNDS')),
      previaFechar: semResposta(pede('MERCADO_PREVIA_FECHAR')),
      baixarModelo: pede('MERCADO_BAIXAR_MODELO', 'id'),
      novoProjetoDeModelo: pede('MERCADO_NOVO_PROJETO_DE_MODELO', 'id', 'nome', 'onde'),
    },

    tresd: {
      prateleiras: pede('TRESD_PRATELEIRAS'),
      buscar: repassa('TRESD_BUSCAR'),
      thumb: pede('TRESD_THUMB', 'url'),
      abrir: pede('TRESD_ABRIR', 'uid', 'bounds'),
      verAberto: pede('TRESD_VER_ABERTO', 'id'),
      baixar: repassa('TRESD_BAIXAR'),
      baixarAberto: repassa('TRESD_BAIXAR_ABERTO'),
      baixados: pede('TRESD_BAIXADOS'),
      levar: pede('TRESD_LEVAR', 'projectId', 'id'),
      abrirPasta: pede('TRESD_ABRIR_PASTA'),
      onProgresso: ouve('TRESD_PROGRESSO'),
    },

    catalogo: {
      estado: pede('CATALOGO_ESTADO'),
      sincronizar: pede('CATALOGO_SINCRONIZAR'),
      onProgresso: ouve('CATALOGO_PROGRESSO'),
      prateleiras: pede('CATALOGO_PRATELEIRAS', 'soLivres'),
      skills: repassa('CATALOGO_SKILLS'),
      conexoes: repassa('CATALOGO_CONEXOES'),
      logo: pede('CATALOGO_LOGO', 'url', 'publicador'),
      conectar: (projectId: string, servidor: ConexaoDoRegistro, consentiuRemoto: boolean) =>
        envia('CATALOGO_CONECTAR', {
          projectId,
          consentiuRemoto,
          ...so(servidor, 'nome', 'titulo', 'onde', 'pacote', 'envKeys', 'precisaConfigurar'),
          url: servidor.enderecoRemoto,
        }),
      baixarMcp: (servidor: ConexaoDoRegistro) =>
        envia('CATALOGO_BAIXAR_MCP', {
          ...so(
            servidor,
            'nome',
            'titulo',
            'descricao',
            'onde',
            'pacote',
            'envKeys',
            'precisaConfigurar',
            'logoUrl',
          ),
          url: servidor.enderecoRemoto,
        }),
      mcpsBaixados: pede('CATALOGO_MCPS_BAIXADOS'),
      removerMcp: pede('CATALOGO_REMOVER_MCP', 'id'),
    },

    bibliotecaSkills: {
      listar: pede('BIBLIOTECA_SKILLS_LISTAR'),
      baixar: (skill: Envio<'BIBLIOTECA_SKILLS_BAIXAR'>) =>
        envia(
          'BIBLIOTECA_SKILLS_BAIXAR',
          so(skill, 'nome', 'descricao', 'repo', 'caminho', 'ramo', 'autor', 'licenca', 'livre'),
        ),
      alternar: pede('BIBLIOTECA_SKILLS_ALTERNAR', 'id', 'ativa'),
      desinstalar: pede('BIBLIOTECA_SKILLS_DESINSTALAR', 'id'),
    },

    paginas: {
      listar: pede('PAGINAS_LISTAR', 'projectId'),
      abrir: pede('PAGINAS_ABRIR', 'projectId', 'rel'),
      nomear: pede('PAGINAS_NOMEAR', 'projectId', 'rel', 'nome'),
    },

    memoria: {
      estado: pede('MEMORIA_ESTADO', 'projectId'),
      briefing: (projectId: string, briefing: DoSite<'MEMORIA_BRIEFING'>) =>
        envia('MEMORIA_BRIEFING', { ...briefing, projectId }),
      abrirPasta: pede('MEMORIA_ABRIR_PASTA', 'projectId'),
    },

    ajustes: {
      ler: pede('AJUSTES_LER'),
      set: repassa('AJUSTES_SET'),
      onMudou: ouve('AJUSTES_MUDOU'),
    },

    uso: {
      extrato: pede('USO_EXTRATO'),
      apagar: pede('USO_APAGAR'),
    },

    diagnostico: {
      estado: pede('DIAGNOSTICO_ESTADO'),
      disco: pede('DIAGNOSTICO_DISCO'),
      onDiscoProgresso: ouve('DIAGNOSTICO_DISCO_PROGRESSO'),
      abrirPasta: pede('DIAGNOSTICO_ABRIR_PASTA', 'qual'),
    },

    estudio: {
      referencias: pede('ESTUDIO_REFERENCIAS', 'projectId'),
      adicionar: pede('ESTUDIO_ADICIONAR', 'projectId', 'nome', 'dados'),
      porLink: pede('ESTUDIO_POR_LINK', 'projectId', 'url'),
      remover: pede('ESTUDIO_REMOVER', 'projectId', 'nome'),
      gerar: semVazios(pede('ESTUDIO_GERAR', 'projectId', 'pedido', 'quantas', 'refinar')),
      estudos: pede('ESTUDIO_ESTUDOS', 'projectId'),
      html: async (projectId: string, id: string) => (await envia('ESTUDIO_HTML', { projectId, id })).html,
      descartar: pede('ESTUDIO_DESCARTAR', 'projectId', 'id'),
      servir: pede('ESTUDIO_SERVIR', 'projectId'),
      aplicar: semVazios(pede('ESTUDIO_APLICAR', 'projectId', 'id', 'nome')),
      modelos: pede('ESTUDIO_MODELOS'),
      salvarModelo: semVazios(pede('ESTUDIO_SALVAR_MODELO', 'projectId', 'id', 'nome')),
      usarModelo: semVazios(pede('ESTUDIO_USAR_MODELO', 'projectId', 'id', 'nome')),
      removerModelo: pede('ESTUDIO_REMOVER_MODELO', 'id'),
      virarSite: semVazios(pede('ESTUDIO_VIRAR_SITE', 'projectId', 'id', 'nome')),
    },

    ferramentas: {
      listar: pede('FERRAMENTAS_LISTAR'),
      abrir: pede('FERRAMENTAS_ABRIR', 'id', 'bounds'),
      fechar: pede('FERRAMENTAS_FECHAR'),
      bounds: semResposta(repassa('FERRAMENTAS_BOUNDS')),
    },

    publicar: {
      estado: pede('PUBLICAR_ESTADO', 'projectId'),
      aplicar: pede('PUBLICAR_APLICAR', 'projectId'),
      desfazer: pede('PUBLICAR_DESFAZER', 'projectId', 'publicacaoId'),
    },

    deploy: {
      targets: pede('DEPLOY_TARGETS', 'projectId'),
      saveTarget: semResposta((projectId: string, target: DoSite<'DEPLOY_SAVE_TARGET'>) =>
        envia('DEPLOY_SAVE_TARGET', { ...target, projectId }),
      ),
      removeTarget: semResposta(pede('DEPLOY_REMOVE_TARGET', 'projectId', 'targetId')),
      test: pede('DEPLOY_TEST', 'projectId', 'targetId'),
      build: pede('DEPLOY_BUILD', 'projectId'),
      publish: pede('DEPLOY_PUBLISH', 'projectId', 'targetId'),
      releases: pede('DEPLOY_RELEASES', 'projectId'),
      rollback: pede('DEPLOY_ROLLBACK', 'projectId', 'targetId', 'releaseId'),
      onProgress: ouve('DEPLOY_PROGRESS'),
      publicarMcp: pede('DEPLOY_PUBLICAR_MCP', 'projectId', 'targetId'),
      promover: pede('DEPLOY_PROMOVER', 'projectId', 'targetId'),
      checarDominio: pede('DEPLOY_CHECAR_DOMINIO', 'projectId', 'dominio', 'alvo'),
    },

    mcp: {
      catalogo: pede('MCP_CATALOGO'),
      ativas: pede('MCP_ATIVAS'),
      ativar: pede('MCP_ATIVAR', 'id', 'on'),
      list: pede('MCP_LIST', 'projectId'),
      toggle: pede('MCP_TOGGLE', 'projectId', 'serverId', 'on'),
      setCredential: semResposta(pede('MCP_SET_CREDENTIAL', 'serverId', 'field', 'value')),
    },

    upload: {
      arquivo: pede('UPLOAD_ARQUIVO', 'projectId', 'nome', 'pasta', 'dados'),
    },

    midia: {
      processar: pede('MIDIA_PROCESSAR', 'projectId', 'pasta'),
    },

    terminal: {
      rodar: pede('TERMINAL_RODAR', 'projectId', 'comando'),
    },

    revisao: {
      abrir: pede('REVISAO_ABRIR', 'projectId', 'minutos'),
      parar: semResposta(pede('REVISAO_PARAR', 'projectId')),
      comentarios: pede('REVISAO_COMENTARIOS', 'projectId'),
      onComentario: ouve('REVISAO_COMENTARIO'),
    },
  }
}

/** The type of the page's one global, `mivo`. */
export type Mivo = ReturnType<typeof criarApi>

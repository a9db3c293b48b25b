/*
 * Builds the object through which the page talks to the main process: groups of small functions
 * that turn positional arguments into one payload and hand it to envia under an operation's name.
 * The answer comes back as a promise, while events travel the other way, through the functions
 * that ouve makes. No state is kept here between calls, so what a method sends depends on its
 * arguments alone. Argument types are drawn from the requests themselves, and the page's type is
 * inferred from the returned object, so a changed signature shows up at its callers.
 */
import type { Envio } from '../../shared/contrato'
import { MODELOS } from '../../shared/modelos'
import { todasAsPartes } from '../../shared/partes'
import type { ConexaoDoRegistro } from '../../shared/registros/conexoes'
import { operacoes, type Ponte, semResposta, so } from './operacoes'

/** The payload of a request about a site, without the site's id. */
type DoSite<P extends 'DEPLOY_SAVE_TARGET' | 'MEMORIA_BRIEFING' | 'SETTINGS_SET'> = Omit<
  Envio<P>,
  'projectId'
>

/**
 * Everything that the page can do beyond itself. It names sites, leads, models and folders by their ids, and never
 * gives a path or an address that the main process can find by itself; secrets go in and don't come out.
 */
export function criarApi(ponte: Ponte) {
  // These three are bound to the given ponte. envia sends a payload built here, repassa makes a
  // method whose argument is already the payload, and ouve makes a method that subscribes a
  // callback and returns the function that ends it. semResposta and so need no bridge, which is
  // why they are plain imports.
  const { envia, repassa, ouve } = operacoes(ponte)

  return {
    theme: {
      // An operation without arguments still sends an object, an empty one, so a payload has the
      // same shape everywhere.
      get: () => envia('THEME_GET', {}),
      // The type is read off the request, so a new preference in the contract is accepted here
      // without an edit.
      set: (preference: Envio<'THEME_SET'>['preference']) => envia('THEME_SET', { preference }),
      onChanged: ouve('THEME_CHANGED'),
    },

    secrets: {
      status: () => envia('SECRETS_STATUS', {}),
      // The answer to this one reaches the page, whereas clear is wrapped in semResposta, which
      // waits for the answer but resolves to undefined. A refusal still rejects in both.
      set: (key: string, value: string) => envia('SECRETS_SET', { key, value }),
      clear: semResposta((key: string) => envia('SECRETS_CLEAR', { key })),
      onModeChanged: ouve('SECRETS_MODE_CHANGED'),
    },

    credentials: {
      status: () => envia('CREDENTIALS_STATUS', {}),
      useSubscription: () => envia('CREDENTIALS_USE_SUBSCRIPTION', {}),
      diagnostico: () => envia('CREDENTIALS_DIAGNOSTICO', {}),
      abrirLogin: () => envia('CREDENTIALS_ABRIR_LOGIN', {}),
    },

    acervo: {
      estado: () => envia('ACERVO_ESTADO', {}),
      atualizar: () => envia('ACERVO_ATUALIZAR', {}),
      abrir: () => envia('ACERVO_ABRIR', {}),
      apagar: () => envia('ACERVO_APAGAR', {}),
    },

    layout: {
      get: () => envia('LAYOUT_GET', {}),
      set: (chatW: number) => envia('LAYOUT_SET', { chatW }),
    },

    projects: {
      preparar: (projectId: string) => envia('PROJECTS_PREPARAR', { projectId }),
      list: () => envia('PROJECTS_LIST', {}),
      // Arguments that are not given become undefined fields, and envia leaves those out:
      // pickFolder('Padaria') sends just { nome: 'Padaria' }. Optional fields therefore need no
      // branch in these methods.
      pickFolder: (nome: string, logo?: string, onde?: Envio<'PROJECTS_PICK_FOLDER'>['onde']) =>
        envia('PROJECTS_PICK_FOLDER', { nome, logo, onde }),
      abrir: (alvo: Envio<'PROJECTS_ABRIR'>['alvo'], nome: string, logo?: string) =>
        envia('PROJECTS_ABRIR', { alvo, nome, logo }),
      remover: (projectId: string) => envia('PROJECTS_REMOVER', { projectId }),
      exportar: (projectId: string) => envia('PROJECTS_EXPORTAR', { projectId }),
      create: (name: string) => envia('PROJECTS_CREATE', { name }),
      reveal: semResposta((projectId: string) => envia('PROJECTS_REVEAL', { projectId })),
      openInVscode: (projectId: string) => envia('PROJECTS_OPEN_IN_VSCODE', { projectId }),
      checkpoints: (projectId: string) => envia('PROJECTS_CHECKPOINTS', { projectId }),
      rollback: semResposta((projectId: string, sha: string) =>
        envia('PROJECTS_ROLLBACK', { projectId, sha }),
      ),
    },

    agent: {
      send: semResposta((projectId: string, text: string) => envia('AGENT_SEND', { projectId, text })),
      interrupt: semResposta((projectId: string) => envia('AGENT_INTERRUPT', { projectId })),
      uso: (projectId: string) => envia('AGENT_USO', { projectId }),
      historico: (projectId: string) => envia('AGENT_HISTORICO', { projectId }),
      novaConversa: (projectId: string) => envia('AGENT_NOVA_CONVERSA', { projectId }),
      onEvent: ouve('AGENT_EVENT'),
      onLedger: ouve('AGENT_LEDGER'),
    },

    approvals: {
      respond: semResposta((id: string, answer: Envio<'APPROVALS_RESPOND'>['answer']) =>
        envia('APPROVALS_RESPOND', { id, answer }),
      ),
      onRequested: ouve('APPROVALS_REQUESTED'),
      onSettled: ouve('APPROVALS_SETTLED'),
    },

    dev: {
      // null is a value and is sent, unlike undefined: start(id, null) sends port: null. The
      // parameter has no default, so a caller has to say that it has no port in mind.
      start: (projectId: string, port: number | null) => envia('DEV_START', { projectId, port }),
      stop: semResposta((projectId: string) => envia('DEV_STOP', { projectId })),
      liberar: semResposta((projectId: string) => envia('DEV_LIBERAR', { projectId })),
      onLog: ouve('DEV_LOG'),
      onEtapa: ouve('DEV_ETAPA'),
    },

    preview: {
      setBounds: semResposta(repassa('PREVIEW_SET_BOUNDS')),
      hide: semResposta(() => envia('PREVIEW_HIDE', {})),
      modoEdicao: (projectId: string, on: boolean) => envia('PREVIEW_MODO_EDICAO', { projectId, on }),
      reload: semResposta(() => envia('PREVIEW_RELOAD', {})),
      // Takes the site's id and no address, in keeping with the rule above criarApi.
      openExternal: (projectId: string) => envia('PREVIEW_OPEN_EXTERNAL', { projectId }),
      setInspectMode: semResposta((on: boolean) => envia('PREVIEW_SET_INSPECT_MODE', { on })),
      onSelection: ouve('PREVIEW_SELECTION'),
      onEdicao: ouve('PREVIEW_EDICAO'),
    },

    atualizacao: {
      estado: () => envia('ATUALIZACAO_ESTADO', {}),
      procurar: () => envia('ATUALIZACAO_PROCURAR', {}),
      baixar: () => envia('ATUALIZACAO_BAIXAR', {}),
      // Left out, semInterromper is absent from the payload and is not turned into false.
      instalar: (semInterromper?: boolean) => envia('ATUALIZACAO_INSTALAR', { semInterromper }),
      onMudou: ouve('ATUALIZACAO_MUDOU'),
    },

    settings: {
      get: (projectId: string) => envia('SETTINGS_GET', { projectId }),
      // projectId comes after the spread so that the argument wins: an object that happens to hold
      // a projectId of its own can't send the change to another site. The other fields of mudanca
      // go along as they are, with null kept, so { budgetUsd: null } arrives as null and not as a
      // missing field.
      set: (projectId: string, mudanca: DoSite<'SETTINGS_SET'>) =>
        envia('SETTINGS_SET', { ...mudanca, projectId }),
      // Sends no request, since the list is part of this bundle. It is async so that the page
      // awaits it like the other methods, and it is counted among the three of its group in the
      // test.
      modelos: async () => MODELOS,
    },

    skills: {
      catalogo: () => envia('SKILLS_CATALOGO', {}),
      list: (projectId: string) => envia('SKILLS_LIST', { projectId }),
      toggle: semResposta((projectId: string, skillId: string, on: boolean) =>
        envia('SKILLS_TOGGLE', { projectId, skillId, on }),
      ),
    },

    biblioteca: {
      kits: () => envia('BIBLIOTECA_KITS', {}),
      salvarKit: semResposta(repassa('BIBLIOTECA_SALVAR_KIT')),
      removerKit: semResposta((id: string) => envia('BIBLIOTECA_REMOVER_KIT', { id })),
      aplicarKit: (id: string) => envia('BIBLIOTECA_APLICAR_KIT', { id }),
      blocos: () => envia('BIBLIOTECA_BLOCOS', {}),
      salvarBloco: (projectId: string, nome: string, indice: number) =>
        envia('BIBLIOTECA_SALVAR_BLOCO', { projectId, nome, indice }),
      removerBloco: semResposta((id: string) => envia('BIBLIOTECA_REMOVER_BLOCO', { id })),
      // The site's id comes first and the block's second. Both are strings, so the compiler won't
      // notice if a caller swaps them.
      inserirBloco: (projectId: string, id: string) => envia('BIBLIOTECA_INSERIR_BLOCO', { projectId, id }),
      assets: (termo: string) => envia('BIBLIOTECA_ASSETS', { termo }),
      baixados: () => envia('BIBLIOTECA_BAIXADOS', {}),
      baixar: (id: string, familia: Envio<'BIBLIOTECA_BAIXAR'>['familia']) =>
        envia('BIBLIOTECA_BAIXAR', { id, familia }),
      // A variable with more fields than the type still compiles, so the page may pass a whole
      // record. so copies the nine named fields and drops the rest. A field added to the request
      // has to be named here too, or it will not be sent.
      baixarPeca: (peca: Envio<'BIBLIOTECA_BAIXAR_PECA'>) =>
        envia(
          'BIBLIOTECA_BAIXAR_PECA',
          so(peca, 'id', 'nome', 'tipo', 'tags', 'autor', 'markup', 'css', 'licenca', 'fonte'),
        ),
      removerBaixado: (id: string) => envia('BIBLIOTECA_REMOVER_BAIXADO', { id }),
      prateleiras: () => envia('BIBLIOTECA_PRATELEIRAS', {}),
      inserirAsset: (projectId: string, id: string) => envia('BIBLIOTECA_INSERIR_ASSET', { projectId, id }),
      inserirPeca: (projectId: string, id: string, markup: string) =>
        envia('BIBLIOTECA_INSERIR_PECA', { projectId, id, markup }),
      referencia: (projectId: string, nome: string, dataUrl: string) =>
        envia('BIBLIOTECA_REFERENCIA', { projectId, nome, dataUrl }),
    },

    editor: {
      secoes: (projectId: string) => envia('EDITOR_SECOES', { projectId }),
      blocos: () => envia('EDITOR_BLOCOS', {}),
      // This method and the next three share one operation, EDITOR_SECAO, and op tells them apart.
      // The fields that go with it differ: de and para to move, indice to duplicate or remove,
      // blocoId and indice to insert.
      mover: (projectId: string, de: number, para: number) =>
        envia('EDITOR_SECAO', { projectId, op: 'mover', de, para }),
      duplicar: (projectId: string, indice: number) =>
        envia('EDITOR_SECAO', { projectId, op: 'duplicar', indice }),
      remover: (projectId: string, indice: number) =>
        envia('EDITOR_SECAO', { projectId, op: 'remover', indice }),
      // depoisDe is sent under the name indice, and null is kept: inserir(id, 'hero', null) sends
      // indice: null beside blocoId: 'hero'. Leaving the field out would be another request.
      inserir: (projectId: string, blocoId: string, depoisDe: number | null) =>
        envia('EDITOR_SECAO', { projectId, op: 'inserir', blocoId, indice: depoisDe }),
      texto: (projectId: string, antigo: string, novo: string) =>
        envia('EDITOR_TEXTO', { projectId, antigo, novo }),
      elementos: (projectId: string, secao: number) => envia('EDITOR_ELEMENTOS', { projectId, secao }),
      moverElemento: (projectId: string, secao: number, de: number, para: number) =>
        envia('EDITOR_MOVER_ELEMENTO', { projectId, secao, de, para }),
      removerElemento: (projectId: string, secao: number, indice: number) =>
        envia('EDITOR_REMOVER_ELEMENTO', { projectId, secao, indice }),
      // Unlike inserir, this request calls the position depoisDe, so the name is not changed on
      // the way.
      inserirElemento: (projectId: string, secao: number, blocoId: string, depoisDe: number | null) =>
        envia('EDITOR_INSERIR_ELEMENTO', { projectId, secao, blocoId, depoisDe }),
      textoDoElemento: (projectId: string, secao: number, indice: number, texto: string) =>
        envia('EDITOR_TEXTO_DO_ELEMENTO', { projectId, secao, indice, texto }),
      atributo: (projectId: string, secao: number, indice: number, nome: string, valor: string) =>
        envia('EDITOR_ATRIBUTO', { projectId, secao, indice, nome, valor }),
      // valorAtual has to be given even when there is none, as null, because it is not an optional
      // parameter. The caller can't forget it without a type error.
      estilo: (
        projectId: string,
        seletor: string,
        prop: Envio<'EDITOR_ESTILO'>['prop'],
        valor: string,
        valorAtual: string | null,
      ) => envia('EDITOR_ESTILO', { projectId, seletor, prop, valor, valorAtual }),
      arvore: (projectId: string) => envia('EDITOR_ARVORE', { projectId }),
      // secao may be null here, while textoNo, atributoNo, opNo and estiloNo below want a number.
      // A caller that got a node with a null section can't hand the same arguments to those.
      no: (projectId: string, secao: number | null, caminho: number[]) =>
        envia('EDITOR_NO', { projectId, secao, caminho }),
      textoNo: (projectId: string, secao: number, caminho: number[], texto: string) =>
        envia('EDITOR_TEXTO_NO', { projectId, secao, caminho, texto }),
      // junto is the one optional argument, and its field is missing from the payload when it
      // isn't given.
      atributoNo: (
        projectId: string,
        secao: number,
        caminho: number[],
        nome: string,
        valor: string,
        junto?: Envio<'EDITOR_ATRIBUTO_NO'>['junto'],
      ) => envia('EDITOR_ATRIBUTO_NO', { projectId, secao, caminho, nome, valor, junto }),
      // The default puts delta in the payload for operations that have no use for a distance:
      // opNo(id, 0, [1], 'remover') sends delta: 0. It applies to undefined alone, so a negative
      // delta passes unchanged.
      opNo: (
        projectId: string,
        secao: number,
        caminho: number[],
        op: Envio<'EDITOR_OP_NO'>['op'],
        delta = 0,
      ) => envia('EDITOR_OP_NO', { projectId, secao, caminho, op, delta }),
      estiloNo: (
        projectId: string,
        secao: number,
        caminho: number[],
        props: Envio<'EDITOR_ESTILO_NO'>['props'],
      ) => envia('EDITOR_ESTILO_NO', { projectId, secao, caminho, props }),
      imagem: (projectId: string, src: string) => envia('EDITOR_IMAGEM', { projectId, src }),
    },

    scrapper: {
      estado: () => envia('SCRAPPER_ESTADO', {}),
      nichos: () => envia('SCRAPPER_NICHOS', {}),
      estimar: repassa('SCRAPPER_ESTIMAR'),
      buscar: repassa('SCRAPPER_BUSCAR'),
      buscaParar: () => envia('SCRAPPER_BUSCA_PARAR', {}),
      palco: repassa('SCRAPPER_PALCO'),
      onProgresso: ouve('SCRAPPER_PROGRESSO'),
      leads: async () => {
        // todasAsPartes calls back with the resto of each request it wants and gives the list of
        // parts. The page sees nothing of this splitting, but it also gets nothing until the whole
        // list is there.
        const partes = await todasAsPartes(resto => envia('SCRAPPER_LEADS', { resto }))
        // Joins the parts in their order, so parts with the leads [a, b] and [c] give [a, b, c].
        // No parts give an empty list.
        return partes.flatMap(({ leads }) => leads)
      },
      /** As they come, since tens of thousands at once would take twice the memory. */
      leadsNaTela: (resto?: string) => envia('SCRAPPER_LEADS_NA_TELA', { resto }),
      // An empty texto becomes undefined and so leaves the payload: abrir('gm_1', 'whatsapp', '')
      // sends the id and the alvo alone. It takes || to do this, since ?? would let the empty
      // string through.
      abrir: (id: string, alvo: Envio<'SCRAPPER_ABRIR'>['alvo'], texto?: string) =>
        envia('SCRAPPER_ABRIR', { id, alvo, texto: texto || undefined }),
      hero: (id: string) => envia('SCRAPPER_HERO', { id }),
      // The same operation as hero, told apart by celular. hero sends no such field at all, not
      // even false.
      heroCelular: (id: string) => envia('SCRAPPER_HERO', { id, celular: true }),
      scan: (id: string, refazer?: boolean) => envia('SCRAPPER_SCAN', { id, refazer }),
      scanLote: (ids: string[]) => envia('SCRAPPER_SCAN_LOTE', { ids }),
      scanParar: () => envia('SCRAPPER_SCAN_PARAR', {}),
      onScanProgresso: ouve('SCRAPPER_SCAN_PROGRESSO'),
      projeto: (id: string) => envia('SCRAPPER_PROJETO', { id }),
      abordagem: (id: string, canal: Envio<'SCRAPPER_ABORDAGEM'>['canal']) =>
        envia('SCRAPPER_ABORDAGEM', { id, canal }),
      // Here texto goes as it was given, with no conversion of an empty string as in abrir.
      abordagemGuardar: (id: string, canal: Envio<'SCRAPPER_ABORDAGEM_GUARDAR'>['canal'], texto: string) =>
        envia('SCRAPPER_ABORDAGEM_GUARDAR', { id, canal, texto }),
      abordagemLote: (ids: string[], canal: Envio<'SCRAPPER_ABORDAGEM_LOTE'>['canal']) =>
        envia('SCRAPPER_ABORDAGEM_LOTE', { ids, canal }),
      abordagemParar: () => envia('SCRAPPER_ABORDAGEM_PARAR', {}),
      onAbordagemProgresso: ouve('SCRAPPER_ABORDAGEM_PROGRESSO'),
      zapEstado: () => envia('SCRAPPER_ZAP_ESTADO', {}),
      // The bounds are nested in a field of their own. Methods made with repassa, such as
      // preview.setBounds, send their argument as the whole payload instead.
      zapAbrir: (bounds: Envio<'SCRAPPER_ZAP_ABRIR'>['bounds']) => envia('SCRAPPER_ZAP_ABRIR', { bounds }),
      zapFechar: () => envia('SCRAPPER_ZAP_FECHAR', {}),
      zapSair: () => envia('SCRAPPER_ZAP_SAIR', {}),
      zapEnviarUm: (id: string) => envia('SCRAPPER_ZAP_ENVIAR_UM', { id }),
      // The two limits travel together or not at all: without an intervalo the spread adds nothing
      // and the payload holds just ids. With one, each limit is rounded to a whole number, so {
      // min: 44.6, max: 120.4 } sends 45 and 120.
      zapIniciar: (ids: string[], intervalo?: { min: number; max: number }) =>
        envia('SCRAPPER_ZAP_INICIAR', {
          ids,
          ...(intervalo && {
            intervaloMin: Math.round(intervalo.min),
            intervaloMax: Math.round(intervalo.max),
          }),
        }),
      zapParar: () => envia('SCRAPPER_ZAP_PARAR', {}),
      zapDevolver: (id: string) => envia('SCRAPPER_ZAP_DEVOLVER', { id }),
      onZapProgresso: ouve('SCRAPPER_ZAP_PROGRESSO'),
      moldeLer: () => envia('SCRAPPER_MOLDE_LER', {}),
      moldeGravar: repassa('SCRAPPER_MOLDE_GRAVAR'),
      apagar: (ids: string[]) => envia('SCRAPPER_APAGAR', { ids }),
      recuperar: (ids: string[]) => envia('SCRAPPER_RECUPERAR', { ids }),
      // Latitude first, then longitude. Both are numbers, so a swapped pair compiles.
      lugar: (lat: number, lng: number) => envia('SCRAPPER_LUGAR', { lat, lng }),
      chave: (chave: string) => envia('SCRAPPER_CHAVE', { chave }),
      testar: () => envia('SCRAPPER_TESTAR', {}),
      csv: async () => {
        const partes = await todasAsPartes(resto => envia('SCRAPPER_CSV', { resto }))
        // The texts are joined with nothing in between, so a line break at a seam has to come from
        // the parts themselves. The line counts are added up from 0: parts of 200 and 35 lines
        // give 235, and no parts give an empty text and 0.
        return {
          texto: partes.map(({ texto }) => texto).join(''),
          linhas: partes.reduce((soma, { linhas }) => soma + linhas, 0),
        }
      },
    },

    mercado: {
      estado: () => envia('MERCADO_ESTADO', {}),
      sincronizar: () => envia('MERCADO_SINCRONIZAR', {}),
      onProgresso: ouve('MERCADO_PROGRESSO'),
      assets: repassa('MERCADO_ASSETS'),
      peca: (id: string) => envia('MERCADO_PECA', { id }),
      modelosEstado: () => envia('MERCADO_MODELOS_ESTADO', {}),
      vistoriarModelos: () => envia('MERCADO_VISTORIAR_MODELOS', {}),
      sincronizarModelos: () => envia('MERCADO_SINCRONIZAR_MODELOS', {}),
      onModelosProgresso: ouve('MERCADO_MODELOS_PROGRESSO'),
      modelos: repassa('MERCADO_MODELOS'),
      autor: (id: string) => envia('MERCADO_AUTOR', { id }),
      // id and bounds make one payload with bounds nested, while previaBounds below forwards its
      // argument whole. The two are not called with the same arguments.
      previa: (id: string, bounds: Envio<'MERCADO_PREVIA'>['bounds']) =>
        envia('MERCADO_PREVIA', { id, bounds }),
      previaBounds: semResposta(repassa('MERCADO_PREVIA_BOUNDS')),
      previaFechar: semResposta(() => envia('MERCADO_PREVIA_FECHAR', {})),
      baixarModelo: (id: string) => envia('MERCADO_BAIXAR_MODELO', { id }),
      novoProjetoDeModelo: (
        id: string,
        nome: string,
        onde?: Envio<'MERCADO_NOVO_PROJETO_DE_MODELO'>['onde'],
      ) => envia('MERCADO_NOVO_PROJETO_DE_MODELO', { id, nome, onde }),
    },

    tresd: {
      prateleiras: () => envia('TRESD_PRATELEIRAS', {}),
      buscar: repassa('TRESD_BUSCAR'),
      thumb: (url: string) => envia('TRESD_THUMB', { url }),
      abrir: (uid: string, bounds: Envio<'TRESD_ABRIR'>['bounds']) => envia('TRESD_ABRIR', { uid, bounds }),
      verAberto: (id: string) => envia('TRESD_VER_ABERTO', { id }),
      baixar: repassa('TRESD_BAIXAR'),
      baixarAberto: repassa('TRESD_BAIXAR_ABERTO'),
      baixados: () => envia('TRESD_BAIXADOS', {}),
      levar: (projectId: string, id: string) => envia('TRESD_LEVAR', { projectId, id }),
      abrirPasta: () => envia('TRESD_ABRIR_PASTA', {}),
      onProgresso: ouve('TRESD_PROGRESSO'),
    },

    catalogo: {
      estado: () => envia('CATALOGO_ESTADO', {}),
      sincronizar: () => envia('CATALOGO_SINCRONIZAR', {}),
      onProgresso: ouve('CATALOGO_PROGRESSO'),
      prateleiras: (soLivres: boolean) => envia('CATALOGO_PRATELEIRAS', { soLivres }),
      skills: repassa('CATALOGO_SKILLS'),
      conexoes: repassa('CATALOGO_CONEXOES'),
      // publicador may be null but not left out, so a logo without a known publisher has to be
      // asked for with an explicit null.
      logo: (url: string, publicador: string | null) => envia('CATALOGO_LOGO', { url, publicador }),
      // Copies six fields of the record and renames enderecoRemoto to url. The description and the
      // logo are not part of this request and stay behind, as does anything else the record holds.
      // consentiuRemoto has no default, so each caller must state whether there was consent.
      conectar: (projectId: string, servidor: ConexaoDoRegistro, consentiuRemoto: boolean) =>
        envia('CATALOGO_CONECTAR', {
          projectId,
          consentiuRemoto,
          ...so(servidor, 'nome', 'titulo', 'onde', 'pacote', 'envKeys', 'precisaConfigurar'),
          url: servidor.enderecoRemoto,
        }),
      // The same rename as in conectar, but nine fields are copied, among them the description and
      // the logo, and no site is involved. A field that the record lacks, such as site, is simply
      // absent from the payload.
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
            'site',
          ),
          url: servidor.enderecoRemoto,
        }),
      mcpsBaixados: () => envia('CATALOGO_MCPS_BAIXADOS', {}),
      removerMcp: (id: string) => envia('CATALOGO_REMOVER_MCP', { id }),
    },

    bibliotecaSkills: {
      listar: () => envia('BIBLIOTECA_SKILLS_LISTAR', {}),
      // Cut down to eight named fields for the same reason as biblioteca.baixarPeca: the page may
      // hold a richer record than the request allows.
      baixar: (skill: Envio<'BIBLIOTECA_SKILLS_BAIXAR'>) =>
        envia(
          'BIBLIOTECA_SKILLS_BAIXAR',
          so(skill, 'nome', 'descricao', 'repo', 'caminho', 'ramo', 'autor', 'licenca', 'livre'),
        ),
      // Sends the state that is wanted, not a request to flip it, so calling twice with the same
      // ativa sends the same payload twice.
      alternar: (id: string, ativa: boolean) => envia('BIBLIOTECA_SKILLS_ALTERNAR', { id, ativa }),
      desinstalar: (id: string) => envia('BIBLIOTECA_SKILLS_DESINSTALAR', { id }),
    },

    paginas: {
      listar: (projectId: string) => envia('PAGINAS_LISTAR', { projectId }),
      abrir: (projectId: string, rel: string) => envia('PAGINAS_ABRIR', { projectId, rel }),
      nomear: (projectId: string, rel: string, nome: string) =>
        envia('PAGINAS_NOMEAR', { projectId, rel, nome }),
    },

    memoria: {
      estado: (projectId: string) => envia('MEMORIA_ESTADO', { projectId }),
      // As in settings.set, the spread comes first so that the projectId argument wins over one
      // inside briefing.
      briefing: (projectId: string, briefing: DoSite<'MEMORIA_BRIEFING'>) =>
        envia('MEMORIA_BRIEFING', { ...briefing, projectId }),
      abrirPasta: (projectId: string) => envia('MEMORIA_ABRIR_PASTA', { projectId }),
    },

    ajustes: {
      ler: () => envia('AJUSTES_LER', {}),
      set: repassa('AJUSTES_SET'),
      onMudou: ouve('AJUSTES_MUDOU'),
      onDisco: ouve('DISCO_RECADO'),
    },

    uso: {
      extrato: () => envia('USO_EXTRATO', {}),
      apagar: () => envia('USO_APAGAR', {}),
    },

    diagnostico: {
      estado: () => envia('DIAGNOSTICO_ESTADO', {}),
      disco: () => envia('DIAGNOSTICO_DISCO', {}),
      onDiscoProgresso: ouve('DIAGNOSTICO_DISCO_PROGRESSO'),
      abrirPasta: (qual: Envio<'DIAGNOSTICO_ABRIR_PASTA'>['qual']) =>
        envia('DIAGNOSTICO_ABRIR_PASTA', { qual }),
    },

    estudio: {
      referencias: (projectId: string) => envia('ESTUDIO_REFERENCIAS', { projectId }),
      adicionar: (projectId: string, nome: string, dados: string) =>
        envia('ESTUDIO_ADICIONAR', { projectId, nome, dados }),
      porLink: (projectId: string, url: string) => envia('ESTUDIO_POR_LINK', { projectId, url }),
      remover: (projectId: string, nome: string) => envia('ESTUDIO_REMOVER', { projectId, nome }),
      // An empty refinar counts as none: gerar(id, 'azul', 2, []) sends no such field. The
      // optional chaining covers the case where the argument is not given, and a list with at
      // least one entry goes unchanged.
      gerar: (projectId: string, pedido: string, quantas: number, refinar?: string[]) =>
        envia('ESTUDIO_GERAR', {
          projectId,
          pedido,
          quantas,
          refinar: refinar?.length ? refinar : undefined,
        }),
      estudos: (projectId: string) => envia('ESTUDIO_ESTUDOS', { projectId }),
      // Unwraps the answer, so the page gets the string itself: { html: '<p>' } becomes '<p>'. On
      // a refusal envia rejects, and the field is never read.
      html: async (projectId: string, id: string) => (await envia('ESTUDIO_HTML', { projectId, id })).html,
      descartar: (projectId: string, id: string) => envia('ESTUDIO_DESCARTAR', { projectId, id }),
      servir: (projectId: string) => envia('ESTUDIO_SERVIR', { projectId }),
      // An empty nome is the same as no name, so a text field left blank can be passed straight
      // in. salvarModelo, usarModelo and virarSite below do the same.
      aplicar: (projectId: string, id: string, nome?: string) =>
        envia('ESTUDIO_APLICAR', { projectId, id, nome: nome || undefined }),
      modelos: () => envia('ESTUDIO_MODELOS', {}),
      salvarModelo: (projectId: string, id: string, nome?: string) =>
        envia('ESTUDIO_SALVAR_MODELO', { projectId, id, nome: nome || undefined }),
      usarModelo: (projectId: string, id: string, nome?: string) =>
        envia('ESTUDIO_USAR_MODELO', { projectId, id, nome: nome || undefined }),
      // A model is removed by its own id, with no site in the request, although salvarModelo and
      // usarModelo both name one.
      removerModelo: (id: string) => envia('ESTUDIO_REMOVER_MODELO', { id }),
      virarSite: (projectId: string, id: string, nome?: string) =>
        envia('ESTUDIO_VIRAR_SITE', { projectId, id, nome: nome || undefined }),
    },

    ferramentas: {
      listar: () => envia('FERRAMENTAS_LISTAR', {}),
      abrir: (id: string, bounds: Envio<'FERRAMENTAS_ABRIR'>['bounds']) =>
        envia('FERRAMENTAS_ABRIR', { id, bounds }),
      fechar: () => envia('FERRAMENTAS_FECHAR', {}),
      bounds: semResposta(repassa('FERRAMENTAS_BOUNDS')),
    },

    publicar: {
      estado: (projectId: string) => envia('PUBLICAR_ESTADO', { projectId }),
      aplicar: (projectId: string) => envia('PUBLICAR_APLICAR', { projectId }),
      desfazer: (projectId: string, publicacaoId: string) =>
        envia('PUBLICAR_DESFAZER', { projectId, publicacaoId }),
    },

    deploy: {
      targets: (projectId: string) => envia('DEPLOY_TARGETS', { projectId }),
      saveTarget: semResposta((projectId: string, target: DoSite<'DEPLOY_SAVE_TARGET'>) =>
        envia('DEPLOY_SAVE_TARGET', { ...target, projectId }),
      ),
      removeTarget: semResposta((projectId: string, targetId: string) =>
        envia('DEPLOY_REMOVE_TARGET', { projectId, targetId }),
      ),
      test: (projectId: string, targetId: string) => envia('DEPLOY_TEST', { projectId, targetId }),
      build: (projectId: string) => envia('DEPLOY_BUILD', { projectId }),
      // podeApagar is passed on as given: without it the payload has no such field, and true is
      // sent only if the caller says so. rollback below treats it alike.
      publish: (projectId: string, targetId: string, podeApagar?: boolean) =>
        envia('DEPLOY_PUBLISH', { projectId, targetId, podeApagar }),
      releases: (projectId: string) => envia('DEPLOY_RELEASES', { projectId }),
      rollback: (projectId: string, targetId: string, releaseId: string, podeApagar?: boolean) =>
        envia('DEPLOY_ROLLBACK', { projectId, targetId, releaseId, podeApagar }),
      onProgress: ouve('DEPLOY_PROGRESS'),
      publicarMcp: (projectId: string, targetId: string) =>
        envia('DEPLOY_PUBLICAR_MCP', { projectId, targetId }),
      promover: (projectId: string, targetId: string) => envia('DEPLOY_PROMOVER', { projectId, targetId }),
      checarDominio: (projectId: string, dominio: string, alvo: string) =>
        envia('DEPLOY_CHECAR_DOMINIO', { projectId, dominio, alvo }),
    },

    mcp: {
      catalogo: () => envia('MCP_CATALOGO', {}),
      ativas: () => envia('MCP_ATIVAS', {}),
      // This request names no site, whereas toggle below is about one site and puts its id first.
      ativar: (id: string, on: boolean) => envia('MCP_ATIVAR', { id, on }),
      list: (projectId: string) => envia('MCP_LIST', { projectId }),
      toggle: (projectId: string, serverId: string, on: boolean) =>
        envia('MCP_TOGGLE', { projectId, serverId, on }),
      setCredential: semResposta((serverId: string, field: string, value: string) =>
        envia('MCP_SET_CREDENTIAL', { serverId, field, value }),
      ),
    },

    upload: {
      // The file's content travels as a string in dados. Four strings stand in a row here, so
      // their order is up to the caller to keep; original is dropped when not given.
      arquivo: (projectId: string, nome: string, pasta: string, dados: string, original?: boolean) =>
        envia('UPLOAD_ARQUIVO', { projectId, nome, pasta, dados, original }),
    },

    midia: {
      processar: (projectId: string, pasta: string) => envia('MIDIA_PROCESSAR', { projectId, pasta }),
      parar: semResposta((projectId: string) => envia('MIDIA_PARAR', { projectId })),
      onProgresso: ouve('MIDIA_PROGRESSO'),
    },

    terminal: {
      rodar: (projectId: string, comando: string) => envia('TERMINAL_RODAR', { projectId, comando }),
    },

    revisao: {
      // minutos is sent as it comes, without the rounding that scrapper.zapIniciar applies to its
      // limits.
      abrir: (projectId: string, minutos: number) => envia('REVISAO_ABRIR', { projectId, minutos }),
      parar: semResposta((projectId: string) => envia('REVISAO_PARAR', { projectId })),
      comentarios: (projectId: string) => envia('REVISAO_COMENTARIOS', { projectId }),
      tratar: semResposta((projectId: string, ids: string[], tratado: boolean) =>
        envia('REVISAO_TRATAR', { projectId, ids, tratado }),
      ),
      onComentario: ouve('REVISAO_COMENTARIO'),
    },
  }
}

/** The type of the page's one global, `mivo`. */
export type Mivo = ReturnType<typeof criarApi>

/*
 * Ties the name of each request to the type of its answer, grouped by the area that the name
 * begins with. `Nada` answers what is only done, a `Resultado` what may be refused, and a literal
 * `ok: true` leaves no room for a refusal. A refusal is still a regular answer, which travels as
 * `valor` in a successful `Envelope`; an unexpected failure becomes the envelope's `codigo`
 * instead and rejects the request. All of this is types, gone at run time, so a handler's answer
 * is checked only by the compiler.
 */
import type { Parte } from '../partes'
import type { Fala } from './agente'
import type {
  Ajustes,
  DiagnosticoDaMaquina,
  EstadoDaAtualizacao,
  Layout,
  PesoDaPasta,
  ResolvedTheme,
  SecretMode,
  SecretStatus,
  Tema,
} from './aplicacao'
import type { BlocoSalvo, BrandKit, CartaoDeBloco, ItemBaixado, Prateleiras } from './biblioteca'
import type { PaginaDeBusca } from './catalogo'
import type {
  ConexaoDoRegistro,
  ConexaoDoSite,
  ConexaoNoCatalogo,
  FerramentaDeConexao,
  McpBaixado,
} from './conexoes'
import type { ContaDoSdk, CredentialStatus, DiagnosticoDaConta } from './conta'
import type { BlocoDoEditor, ElementoDaLista, NoComEstilo, SecaoDaArvore, SecaoDaPagina } from './editor'
import type { Estudo, EstudoGuardado, ReferenciaDoEstudio } from './estudio'
import type {
  AlvoNaTela,
  BuildDoSite,
  ChecagemDeDominio,
  ReleaseNaTela,
  ResultadoDoEnvio,
} from './hospedagem'
import type { EstadoDasPecas, EstadoDoIndiceDePecas, PecaDaGaleria } from './pecas'
import type { ComentarioDeRevisao, FotoPronta, LinkDeRevisao } from './preview'
import type { Nada, Resultado } from './resultado'
import type {
  EstadoDoScrapper,
  EstimativaNaTela,
  GrupoDeNichos,
  Lead,
  LeadNaTela,
  Molde,
  PrintDoSite,
  ResultadoDaBusca,
  ResumoDaCampanha,
} from './scrapper'
import type {
  Checkpoint,
  EstadoDaMemoria,
  EstadoDaPublicacao,
  EstadoDoAcervo,
  PaginaDoSite,
  ProjectSettings,
  ProjectSummary,
  ServidorDoSite,
} from './sites'
import type {
  EstadoDoCatalogo,
  PrateleiraDeSkills,
  SkillBaixada,
  SkillDoCatalogo,
  SkillDoSite,
  SkillPropria,
} from './skills'
import type {
  AutorDoTemplate,
  DownloadDeTemplate,
  EstadoDoIndiceDeTemplates,
  EstadoDosTemplates,
  PaginaDeTemplates,
} from './templates'
import type { ArquivoDe3D, Baixado3D, FamiliaDe3D, ResultadoDe3D } from './tresd'
import type { ExtratoDaConta, UsoDoPlano } from './uso'

/**
 * Fields that lie beside `ok` once `Resultado` has merged them in. A refused export makes both
 * optional, so there each count needs its own test.
 */
export interface Volume {
  arquivos: number
  bytes: number
}

/** What each request answers. */
export interface Respostas {
  THEME_GET: Tema
  /**
   * Answers with a `ResolvedTheme`, as THEME_CHANGED carries, and not with the `Tema` that
   * THEME_GET gives.
   */
  THEME_SET: ResolvedTheme

  SECRETS_STATUS: SecretStatus
  SECRETS_SET: SecretMode
  SECRETS_CLEAR: Nada

  CREDENTIALS_STATUS: CredentialStatus
  CREDENTIALS_USE_SUBSCRIPTION: CredentialStatus
  CREDENTIALS_DIAGNOSTICO: DiagnosticoDaConta
  CREDENTIALS_ABRIR_LOGIN: Resultado

  ACERVO_ESTADO: EstadoDoAcervo
  ACERVO_ATUALIZAR: EstadoDoAcervo
  ACERVO_ABRIR: { ok: boolean }
  ACERVO_APAGAR: EstadoDoAcervo

  LAYOUT_GET: Layout
  LAYOUT_SET: Layout

  /**
   * `migrou` stands in both branches and can be read before `ok`. A success with `migrou: false`
   * is valid and differs from a refusal, which has `migrou: false` too but adds `motivo`.
   */
  PROJECTS_PREPARAR: Resultado<{ migrou: boolean }, { migrou: false; motivo: string }>
  PROJECTS_LIST: ProjectSummary[]
  /**
   * Null means that there is no project to go on with, which is no failure and comes without a
   * reason.
   */
  PROJECTS_PICK_FOLDER: ProjectSummary | null
  /** `raiz` is the folder, as people read it, in which the site was found. */
  PROJECTS_ABRIR: Resultado<{ projeto: ProjectSummary; profundidade: number; raiz: string }>
  PROJECTS_REMOVER: { ok: boolean }
  /**
   * Even a refusal may bring counts along: `{ ok: false, motivo, arquivos: 12 }` fits, with
   * `bytes` left out.
   */
  PROJECTS_EXPORTAR: Resultado<Volume, { motivo: string } & Partial<Volume>>
  PROJECTS_CREATE: ProjectSummary
  PROJECTS_REVEAL: Nada
  PROJECTS_OPEN_IN_VSCODE: boolean
  PROJECTS_CHECKPOINTS: Checkpoint[]
  PROJECTS_ROLLBACK: Nada

  AGENT_SEND: Nada
  AGENT_INTERRUPT: Nada
  AGENT_USO: UsoDoPlano
  AGENT_HISTORICO: Fala[]
  AGENT_NOVA_CONVERSA: { ok: true }

  APPROVALS_RESPOND: Nada

  DEV_START: ServidorDoSite
  DEV_STOP: Nada
  DEV_LIBERAR: Nada

  PREVIEW_SET_BOUNDS: Nada
  PREVIEW_HIDE: Nada
  PREVIEW_MODO_EDICAO: Resultado<{ secoes: number }>
  PREVIEW_RELOAD: Nada
  PREVIEW_OPEN_EXTERNAL: Resultado
  PREVIEW_SET_INSPECT_MODE: Nada

  ATUALIZACAO_ESTADO: EstadoDaAtualizacao
  ATUALIZACAO_PROCURAR: EstadoDaAtualizacao
  ATUALIZACAO_BAIXAR: EstadoDaAtualizacao
  ATUALIZACAO_INSTALAR: { ok: boolean }

  /** `semBuild`: nothing can go to a host, as the site has neither finished pages nor a build script. */
  SETTINGS_GET: ProjectSettings & { semBuild?: true }
  SETTINGS_SET: ProjectSettings

  SKILLS_CATALOGO: SkillPropria[]
  SKILLS_LIST: SkillDoSite[]
  SKILLS_TOGGLE: Nada

  BIBLIOTECA_KITS: BrandKit[]
  BIBLIOTECA_SALVAR_KIT: Nada
  BIBLIOTECA_REMOVER_KIT: Nada
  BIBLIOTECA_APLICAR_KIT: { prompt: string }
  BIBLIOTECA_BLOCOS: BlocoSalvo[]
  BIBLIOTECA_SALVAR_BLOCO: Resultado
  BIBLIOTECA_REMOVER_BLOCO: Nada
  /** `prompt` asks the agent for what the section lacks in this site; empty when it lacks nothing. */
  BIBLIOTECA_INSERIR_BLOCO: Resultado<{ prompt: string }>
  BIBLIOTECA_ASSETS: CartaoDeBloco[]
  BIBLIOTECA_BAIXADOS: ItemBaixado[]
  BIBLIOTECA_BAIXAR: Resultado<{ itens: ItemBaixado[] }>
  /**
   * Unlike BIBLIOTECA_BAIXAR this can't refuse: with `ok` fixed to true, a failure can reach the
   * page only as a rejected request.
   */
  BIBLIOTECA_BAIXAR_PECA: { ok: true; itens: ItemBaixado[] }
  BIBLIOTECA_REMOVER_BAIXADO: { ok: true; itens: ItemBaixado[] }
  BIBLIOTECA_PRATELEIRAS: Prateleiras
  BIBLIOTECA_INSERIR_ASSET: Resultado
  BIBLIOTECA_INSERIR_PECA: Resultado
  BIBLIOTECA_REFERENCIA: Resultado<{ detalhe: string; prompt: string }>

  EDITOR_SECOES: SecaoDaPagina[]
  EDITOR_BLOCOS: BlocoDoEditor[]
  EDITOR_SECAO: Resultado
  EDITOR_TEXTO: Resultado
  EDITOR_ELEMENTOS: ElementoDaLista[]
  EDITOR_MOVER_ELEMENTO: Resultado
  EDITOR_REMOVER_ELEMENTO: Resultado
  EDITOR_INSERIR_ELEMENTO: Resultado
  EDITOR_TEXTO_DO_ELEMENTO: Resultado
  EDITOR_ATRIBUTO: Resultado
  EDITOR_ESTILO: Resultado<{ detalhe: string }>
  EDITOR_ARVORE: SecaoDaArvore[]
  /**
   * Null when there is no element to give, so the caller must test it before reading `no` or
   * `estilo`.
   */
  EDITOR_NO: NoComEstilo | null
  EDITOR_TEXTO_NO: Resultado
  EDITOR_ATRIBUTO_NO: Resultado
  EDITOR_OP_NO: Resultado
  EDITOR_ESTILO_NO: Resultado
  EDITOR_IMAGEM: { dataUrl: string } | null

  SCRAPPER_ESTADO: EstadoDoScrapper
  SCRAPPER_NICHOS: GrupoDeNichos[]
  SCRAPPER_ESTIMAR: EstimativaNaTela
  /**
   * `ok` is a plain boolean here, not the mark of a union: the counts, `tokens` and `erros` are
   * present whatever it says, so a search that went wrong can still report what it found and
   * spent.
   */
  SCRAPPER_BUSCAR: ResultadoDaBusca
  SCRAPPER_BUSCA_PARAR: { ok: boolean }
  SCRAPPER_PALCO: { ok: true }
  /**
   * Whole leads, in parts. The array is readonly, so a receiver that wants to sort or change it
   * has to copy it first.
   */
  SCRAPPER_LEADS: Parte & { leads: readonly Lead[] }
  /**
   * The same leads without the fields that `LeadNaTela` omits, such as `lat`, `resumo` and
   * `enriquecido`; code that needs one of those can't take it from here.
   */
  SCRAPPER_LEADS_NA_TELA: Parte & { leads: LeadNaTela[] }
  /**
   * The reason is optional, so the page needs words of its own for a refusal without `motivo`.
   */
  SCRAPPER_ABRIR: Resultado<object, { motivo?: string }>
  SCRAPPER_HERO: PrintDoSite | null
  SCRAPPER_SCAN: Lead | null
  SCRAPPER_SCAN_LOTE: { analisados: number; pulados: number }
  SCRAPPER_SCAN_PARAR: { ok: boolean }
  SCRAPPER_PROJETO: Resultado<{ projeto: ProjectSummary }>
  /** With the lead as it is now, unless it was deleted meanwhile. */
  SCRAPPER_ABORDAGEM: Resultado<{ mensagem: string; tokens: number; lead?: Lead }>
  SCRAPPER_ABORDAGEM_GUARDAR: { ok: true }
  /**
   * There is no `ok`: a batch may succeed in part, such as 8 written, 1 skipped and 1 failed, and
   * `motivo` may come with any such mix.
   */
  SCRAPPER_ABORDAGEM_LOTE: { escritas: number; pulados: number; falharam: number; motivo?: string }
  SCRAPPER_ABORDAGEM_PARAR: { ok: boolean }
  SCRAPPER_ZAP_ESTADO: {
    /** While WhatsApp's page loads, neither `conectado` nor `pedeQr` may be true. */
    conectado: boolean
    pedeQr: boolean
    visivel: boolean
    /**
     * Null when there is no campaign to sum up; the connection fields above are given in either
     * case.
     */
    campanha: ResumoDaCampanha | null
  }
  SCRAPPER_ZAP_ABRIR: Resultado
  SCRAPPER_ZAP_FECHAR: { ok: true }
  SCRAPPER_ZAP_SAIR: { ok: true }
  SCRAPPER_ZAP_ENVIAR_UM: Resultado
  /** With the names of leads that were left out because their messages are too long. */
  SCRAPPER_ZAP_INICIAR: Resultado<{ longas?: string[] }>
  SCRAPPER_ZAP_PARAR: { ok: boolean }
  SCRAPPER_ZAP_DEVOLVER: Resultado
  SCRAPPER_MOLDE_LER: Molde
  SCRAPPER_MOLDE_GRAVAR: { ok: true }
  SCRAPPER_APAGAR: { apagados: number }
  SCRAPPER_RECUPERAR: { recuperados: number }
  SCRAPPER_LUGAR: { rotulo: string }
  SCRAPPER_CHAVE: Resultado
  SCRAPPER_TESTAR: Resultado
  SCRAPPER_CSV: Parte & { texto: string; linhas: number }

  MERCADO_ESTADO: EstadoDasPecas
  /**
   * `estado` describes the downloaded index, with its `sha` and `descartadas`. It isn't the
   * `EstadoDasPecas` of MERCADO_ESTADO, so it can't replace that one on the page.
   */
  MERCADO_SINCRONIZAR: Resultado<{ estado: EstadoDoIndiceDePecas }>
  /**
   * Pages count from 0: with `paginas` 3, the last page has `pagina` 2, and asking for 3 would go
   * past the end.
   */
  MERCADO_ASSETS: PaginaDeBusca<PecaDaGaleria>
  MERCADO_PECA: PecaDaGaleria | null
  MERCADO_MODELOS_ESTADO: EstadoDosTemplates
  MERCADO_VISTORIAR_MODELOS: { vistoriados: number; vivos: number }
  MERCADO_SINCRONIZAR_MODELOS: Resultado<{ estado: EstadoDoIndiceDeTemplates }>
  MERCADO_MODELOS: PaginaDeTemplates
  MERCADO_AUTOR: AutorDoTemplate
  MERCADO_PREVIA: Resultado<{ url: string; ehFicha: boolean }>
  MERCADO_PREVIA_BOUNDS: { ok: true }
  MERCADO_PREVIA_FECHAR: { ok: true }
  MERCADO_BAIXAR_MODELO: DownloadDeTemplate
  MERCADO_NOVO_PROJETO_DE_MODELO: Resultado<{ projeto: ProjectSummary }>

  TRESD_PRATELEIRAS: FamiliaDe3D[]
  TRESD_BUSCAR: ResultadoDe3D
  TRESD_THUMB: string | null
  TRESD_ABRIR: Resultado
  TRESD_VER_ABERTO: Resultado<{ arquivos: ArquivoDe3D[] }>
  TRESD_BAIXAR: Resultado<Volume>
  TRESD_BAIXAR_ABERTO: Resultado<Volume>
  TRESD_BAIXADOS: Baixado3D[]
  TRESD_LEVAR: Resultado<{ caminho: string }>
  TRESD_ABRIR_PASTA: { ok: boolean }

  CATALOGO_ESTADO: EstadoDoCatalogo
  CATALOGO_SINCRONIZAR: Resultado
  CATALOGO_PRATELEIRAS: PrateleiraDeSkills[]
  CATALOGO_SKILLS: { itens: SkillDoCatalogo[]; total: number }
  /**
   * Both branches carry `itens`, so a refusal can still bring connectors to show next to its
   * `motivo`.
   */
  CATALOGO_CONEXOES: Resultado<{ itens: ConexaoDoRegistro[] }, { motivo: string; itens: ConexaoDoRegistro[] }>
  CATALOGO_LOGO: string | null
  /**
   * Success alone doesn't mean ready for use: `precisaChaves` belongs to the success branch, so
   * the caller has to look at it after `ok: true` as well.
   */
  CATALOGO_CONECTAR: Resultado<{ id: string; precisaChaves: string[] }>
  CATALOGO_BAIXAR_MCP: Resultado<{ id: string }>
  CATALOGO_MCPS_BAIXADOS: McpBaixado[]
  CATALOGO_REMOVER_MCP: { ok: true }

  BIBLIOTECA_SKILLS_LISTAR: SkillBaixada[]
  BIBLIOTECA_SKILLS_BAIXAR: Resultado<{ id: string }>
  BIBLIOTECA_SKILLS_ALTERNAR: { ok: true }
  BIBLIOTECA_SKILLS_DESINSTALAR: { ok: true }

  /**
   * The parentheses matter: without them `[]` would bind to the second object alone, giving a page
   * crossed with an array instead of an array of pages.
   */
  PAGINAS_LISTAR: (PaginaDoSite & { aberta: boolean })[]
  PAGINAS_ABRIR: Resultado
  PAGINAS_NOMEAR: { ok: true }

  MEMORIA_ESTADO: EstadoDaMemoria
  MEMORIA_BRIEFING: Resultado
  MEMORIA_ABRIR_PASTA: { ok: true }

  AJUSTES_LER: Ajustes
  AJUSTES_SET: Ajustes

  USO_EXTRATO: ExtratoDaConta
  USO_APAGAR: ExtratoDaConta

  /**
   * `contaDoSdk` has two kinds of absence: null for no account at all, and empty texts inside it
   * for single details that the agent doesn't report.
   */
  DIAGNOSTICO_ESTADO: DiagnosticoDaMaquina & { contaDoSdk: ContaDoSdk | null }
  DIAGNOSTICO_DISCO: PesoDaPasta[]
  DIAGNOSTICO_ABRIR_PASTA: { ok: boolean }

  ESTUDIO_REFERENCIAS: ReferenciaDoEstudio[]
  ESTUDIO_ADICIONAR: Resultado<{ nome: string }>
  ESTUDIO_POR_LINK: Resultado<{ nome: string; url: string }, { motivo: string; url?: string }>
  ESTUDIO_REMOVER: Resultado<{ nome: string }>
  ESTUDIO_GERAR: Resultado<{ referencias: number }>
  ESTUDIO_ESTUDOS: Estudo[]
  ESTUDIO_HTML: { html: string | null }
  ESTUDIO_DESCARTAR: { ok: boolean }
  ESTUDIO_SERVIR: { porta: number }
  ESTUDIO_APLICAR: Resultado<{ pagina: string }>
  ESTUDIO_MODELOS: EstudoGuardado[]
  ESTUDIO_SALVAR_MODELO: Resultado<{ id: string }>
  ESTUDIO_USAR_MODELO: Resultado<{ pagina: string }>
  ESTUDIO_REMOVER_MODELO: { ok: boolean }
  ESTUDIO_VIRAR_SITE: Resultado<{ projeto: ProjectSummary }>

  FERRAMENTAS_LISTAR: FerramentaDeConexao[]
  FERRAMENTAS_ABRIR: Resultado<{ url: string }>
  FERRAMENTAS_FECHAR: { ok: true }
  FERRAMENTAS_BOUNDS: Nada

  /**
   * The state's fields lie directly beside `ok`, since `Resultado` intersects and doesn't nest;
   * they can be read only once `ok` has been tested.
   */
  PUBLICAR_ESTADO: Resultado<EstadoDaPublicacao>
  PUBLICAR_APLICAR: Resultado<{ escritos: number; removidos: number }>
  PUBLICAR_DESFAZER: Resultado<{ restaurados: number }>

  DEPLOY_TARGETS: AlvoNaTela[]
  DEPLOY_SAVE_TARGET: Nada
  DEPLOY_REMOVE_TARGET: Nada
  /**
   * Shares its type with DEPLOY_PUBLISH and DEPLOY_ROLLBACK. Both fields of a refusal are
   * optional: look at `vaiApagar` first, as it is a question to the person, then at `erro`, and
   * expect that neither is there.
   */
  DEPLOY_TEST: ResultadoDoEnvio
  /**
   * `ok` doesn't narrow `peso`, which needs a null test of its own. `estouros` is a list apart
   * from both and may hold sentences whatever `ok` says.
   */
  DEPLOY_BUILD: BuildDoSite
  DEPLOY_PUBLISH: ResultadoDoEnvio
  DEPLOY_RELEASES: ReleaseNaTela[]
  DEPLOY_ROLLBACK: ResultadoDoEnvio
  /**
   * Refusals here and in the next two requests give their sentence as `erro`, where the default of
   * `Resultado` would call it `motivo`; code shared between requests has to know both.
   */
  DEPLOY_PUBLICAR_MCP: Resultado<object, { erro: string }>
  DEPLOY_PROMOVER: Resultado<object, { erro: string }>
  DEPLOY_CHECAR_DOMINIO: Resultado<{ resultado: ChecagemDeDominio }, { erro: string }>

  MCP_CATALOGO: ConexaoNoCatalogo[]
  MCP_ATIVAS: string[]
  MCP_ATIVAR: Resultado<{ ativas: string[] }>
  /**
   * Connectors as one site has them, with English field names (`name`, `enabled`), whereas
   * MCP_CATALOGO describes them for the whole machine as `nome` and `configurado`. The two types
   * aren't interchangeable.
   */
  MCP_LIST: ConexaoDoSite[]
  MCP_TOGGLE: Resultado
  MCP_SET_CREDENTIAL: Nada

  /** `endereco` is where the site's pages find the file. */
  UPLOAD_ARQUIVO: Resultado<{ caminho: string; bytes: number; endereco: string }>

  /**
   * `ilegiveis` are the names of files that are no pictures, or only parts of some, `faltam` is how many were left when the
   * person stopped it.
   */
  MIDIA_PROCESSAR: Resultado<
    { imagens: FotoPronta[]; ilegiveis: string[]; faltam: number },
    { erro: string; imagens: FotoPronta[] }
  >
  /**
   * Carries no result: how many pictures were left comes as `faltam` in the answer of
   * MIDIA_PROCESSAR, together with those already done.
   */
  MIDIA_PARAR: Nada

  /**
   * `saida` is there whether or not `ok` is true, so the output of a failed command can be shown
   * too.
   */
  TERMINAL_RODAR: { ok: boolean; saida: string }

  REVISAO_ABRIR: Resultado<LinkDeRevisao>
  REVISAO_PARAR: Nada
  REVISAO_COMENTARIOS: {
    /** Null while the site isn't open for comments. */
    link: LinkDeRevisao | null
    /** What clients have said over all links, oldest first. */
    comentarios: readonly ComentarioDeRevisao[]
    /** Those that nobody has seen to yet, as a request to the agent. */
    prompt: string
  }
  REVISAO_TRATAR: Nada
}

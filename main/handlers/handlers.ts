// Answers for every request of the page. Each group of requests is a record from request to function, in a file of
// its own; here they become one whole and go through the gate.
import { INVOKE, type Pedido } from '../../shared/canais'
import type { Atendentes, Envio } from '../../shared/contrato'
import { ESQUEMAS } from '../../shared/esquemas/esquemas'
import type { Leitor } from '../../shared/leitores'
import { SO_APP } from '../base/security/ipc'
import { acervo } from './acervo'
import { agent } from './agent'
import { ajustes } from './ajustes'
import { atualizacao } from './atualizacao'
import { biblioteca } from './biblioteca'
import { catalogo } from './catalogo'
import { credentials } from './credentials'
import { deploy } from './deploy'
import type { HandlerDeps } from './deps'
import { dev } from './dev'
import { diagnostico } from './diagnostico'
import { editor } from './editor'
import { estudio } from './estudio'
import { definir } from './features'
import { ferramentas } from './ferramentas'
import { layout } from './layout'
import { mcp } from './mcp'
import { memoria } from './memoria'
import { midia } from './midia'
import { paginas } from './paginas'
import { pecas } from './pecas'
import { preview } from './preview'
import { projects } from './projects'
import { publicar } from './publicar'
import { revisao } from './revisao'
import { scrapper } from './scrapper'
import { secrets } from './secrets'
import { settings } from './settings'
import { skills } from './skills'
import { templates } from './templates'
import { terminal } from './terminal'
import { theme } from './theme'
import { tresd } from './tresd'
import { upload } from './upload'
import { uso } from './uso'
import { whatsapp } from './whatsapp'

/**
 * Puts the groups into one table and then registers its functions one by one. It calls registrar,
 * a const further down, so it can run only once this module has loaded.
 */
export function registerHandlers(deps: HandlerDeps): void {
  // The type makes the compiler ask for a function for each request. If two groups held the same
  // name, the later spread would silently replace the earlier one.
  const atendentes: Atendentes = {
    ...theme(deps),
    ...secrets(deps),
    ...credentials(deps),
    ...layout(deps),
    ...atualizacao(deps),
    ...ajustes(deps),
    ...uso(deps),
    ...diagnostico(deps),
    ...projects(deps),
    ...agent(deps),
    ...dev(deps),
    ...preview(deps),
    ...editor(deps),
    ...ferramentas(deps),
    ...settings(deps),
    ...mcp(deps),
    ...skills(deps),
    ...catalogo(deps),
    ...biblioteca(deps),
    ...pecas(deps),
    ...templates(deps),
    ...paginas(deps),
    ...publicar(deps),
    ...upload(deps),
    ...memoria(deps),
    ...acervo(deps),
    ...tresd(deps),
    ...deploy(deps),
    ...midia(deps),
    ...terminal(deps),
    ...revisao(deps),
    ...estudio(deps),
    ...scrapper(deps),
    ...whatsapp(deps),
  }
  // The keys of INVOKE decide what gets registered, not those of the table. Object.keys gives
  // plain strings, hence the cast.
  for (const pedido of Object.keys(INVOKE) as Pedido[]) registrar(pedido, atendentes)
}

/**
 * The annotation ties each request to a reader of exactly what that request sends. It also lets
 * registrar look a reader up by a still open P and get the type that fits.
 */
const esquemas: { [P in Pedido]: Leitor<Envio<P>> } = ESQUEMAS

/**
 * P stands for one request throughout the call, so its schema and its function are checked as a
 * pair; with the whole union the compiler would lose that link. Going through definir puts the
 * feature switches in front, and SO_APP is the same for all requests.
 */
const registrar = <P extends Pedido>(pedido: P, atendentes: Atendentes): void =>
  definir(pedido, esquemas[pedido], SO_APP, atendentes[pedido])

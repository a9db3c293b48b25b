// Brand kits and saved sections, which the person has in all sites. The lists are short, and read anew each
// time, as another run of the application may have changed them.
import { BibIdSchema } from '../../../shared/esquemas/base'
import { CAMPOS_DO_KIT } from '../../../shared/esquemas/biblioteca'
import {
  aoMenos,
  type Leitor,
  logico,
  mapaDe,
  opcional,
  ou,
  padrao,
  texto,
  uteis,
} from '../../../shared/leitores'
import type { BlocoSalvo, BrandKit } from '../../../shared/registros/biblioteca'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'

function guardados<T extends { id: string }>(lugar: 'kits' | 'blocos', ler: Leitor<T>, chave?: string) {
  const formato = json<T[]>(ou([], uteis(ler)), { fim: '\n', chave })
  const arquivo = () => new Arquivo(emDados(lugar), formato, { copiaAnterior: true })
  const sem = (itens: readonly T[], id: string) => itens.filter(item => item.id !== id)
  return {
    listar: (): Promise<T[]> => arquivo().ler(),
    /** Takes the place of one with the same id, and comes last. */
    salvar: (novo: T): Promise<T[]> => arquivo().mudar(itens => [...sem(itens, novo.id), novo]),
    remover: (id: string): Promise<T[]> => arquivo().mudar(itens => sem(itens, id)),
  }
}

export const kits = guardados<BrandKit>('kits', aoMenos<BrandKit>(CAMPOS_DO_KIT))

export const salvos = guardados<BlocoSalvo>(
  'blocos',
  aoMenos<BlocoSalvo>({
    id: BibIdSchema,
    nome: texto,
    origem: ou('', texto),
    html: texto,
    css: ou('', texto),
    criadoEm: ou('', texto),
    site: opcional(texto),
    deOutros: opcional(logico),
    arquivos: opcional(ou({}, mapaDe(/^\//, padrao(/^[-\w]+\.\w+$/)))),
  }),
  // One that takes the place of another has nothing of it.
  'criadoEm',
)

// The library on this machine, the market of pieces and site templates, and the 3D models.
import { inteiro, lista, logico, objeto, opcional, padrao, textoDe, um } from '../leitores'
import { BibIdSchema, OndeAPastaSchema, ProjectIdSchema, RetanguloSchema } from './base'

const projectId = ProjectIdSchema

// Library
export const CAMPOS_DO_KIT = {
  id: BibIdSchema,
  cliente: textoDe(1, 80),
  cores: lista(padrao(/^#[\da-f]{3,8}$/i), 1, 8),
  fonteTitulo: textoDe(1, 120),
  fonteTexto: textoDe(1, 120),
  tom: textoDe(0, 400),
  logo: opcional(textoDe(0, 120)),
}
export const BrandKitSchema = objeto(CAMPOS_DO_KIT)
export const BibRefSchema = objeto({ id: BibIdSchema })
export const BibProjetoRefSchema = objeto({ projectId, id: BibIdSchema })
export const SalvarBlocoSchema = objeto({ projectId, nome: textoDe(1, 60), indice: inteiro(0, 500) })
export const ReferenciaSchema = objeto({ projectId, nome: textoDe(1, 80), dataUrl: textoDe(20, 18_000_000) })
export const BuscaSchema = objeto({ termo: textoDe(0, 80) })
export const FamiliaSchema = um('modelo', 'asset', 'mockup', 'conexao', 'skill')
export const BaixarSchema = objeto({ id: BibIdSchema, familia: FamiliaSchema })

/** The community's collections name their items more freely than the library does. */
export const idDaComunidade = padrao(/^(?!.*\.\.)[a-z\d][a-z\d._-]{0,79}$/)
export const ItemRefSchema = objeto({ id: idDaComunidade })

/** Puts a kept piece into a site. Its markup has been cleaned in the page, where a browser has read it. */
export const InserirPecaSchema = objeto({ projectId, id: idDaComunidade, markup: textoDe(1, 200_000) })

export const BaixarPecaSchema = objeto({
  id: idDaComunidade,
  nome: textoDe(1, 120),
  tipo: textoDe(1, 40),
  tags: lista(textoDe(0, 40), 0, 20),
  autor: textoDe(0, 120),
  markup: textoDe(0, 200_000),
  css: textoDe(0, 200_000),
  licenca: textoDe(0, 80),
  fonte: textoDe(0, 200),
})

// Market; an empty text in a search means any
const pagina = inteiro(0, 9_999)
const porPagina = inteiro(1, 96)

export const MercadoBuscaSchema = objeto({
  busca: textoDe(0, 120),
  tipo: padrao(/^[a-z\d-]{0,40}$/),
  pagina,
  porPagina,
})
export const MercadoPecaSchema = objeto({ id: padrao(/^[a-z\d][a-z\d-]{0,47}$/) })
export const MercadoTemplatesSchema = objeto({
  busca: textoDe(0, 120),
  motor: um('', 'estatico', 'node', 'outro'),
  soLivres: logico,
  soBaixados: logico,
  soCurados: logico,
  nicho: textoDe(0, 40),
  casa: textoDe(0, 60),
  pagina,
  porPagina,
})
export const MercadoPreviaSchema = objeto({ id: idDaComunidade, bounds: RetanguloSchema })
export const MercadoNovoProjetoSchema = objeto({
  id: idDaComunidade,
  nome: textoDe(1, 60),
  onde: opcional(OndeAPastaSchema),
})

// 3D models
export const uidDoSketchfab = padrao(/^[\da-f]{32}$/i)

export const TresDBuscarSchema = objeto({
  busca: textoDe(0, 80),
  familia: textoDe(0, 40),
  sub: textoDe(0, 40),
  populares: opcional(logico),
  animados: opcional(logico),
  cursor: opcional(inteiro(0, 10_000)),
})
/** Covers come from the two collections' own image hosts, so that this request can't fetch anything else. */
export const TresDThumbSchema = objeto({
  url: textoDe(20, 400, url =>
    /^https:\/\/(media\.sketchfab\.com|cdn\.polyhaven\.com)\/[\w.~:/?#[\]@!$&'()*+,;=%-]+$/.test(url),
  ),
})
export const TresDAbrirSchema = objeto({ uid: uidDoSketchfab, bounds: RetanguloSchema })
export const TresDBaixarSchema = objeto({
  uid: uidDoSketchfab,
  formato: um('glb', 'gltf', 'usdz', 'source'),
  nome: textoDe(0, 120),
  autor: textoDe(0, 80),
  autorUrl: textoDe(0, 200),
  licenca: textoDe(0, 60),
})
/** `id` is the name of the model's folder, which the person may have given it. */
export const TresDLevarSchema = objeto({ projectId, id: textoDe(1, 255) })
/** The id of a model of Poly Haven, which is also the name of its folder. */
export const idAberto = padrao(/^(?!.*\.\.)[A-Za-z\d][\w.-]{0,79}$/)
export const TresDVerAbertoSchema = objeto({ id: idAberto })
export const TresDBaixarAbertoSchema = objeto({
  id: idAberto,
  resolucao: opcional(um('1k', '2k', '4k')),
})

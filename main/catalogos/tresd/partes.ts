// What 3D models are made of. Archives of strangers bring along more: pages, scripts, and drawings that run scripts, as an SVG
// does. On a site each of them would be a page of that site.
import { extname } from 'node:path'
import { ehLicenca, rodaNoHost } from '../../base/pacotes/admissao'
import { CREDITO, FONTE } from './creditos'

/** The formats that a page can show, the best first. */
export const DE_PAGINA: readonly string[] = ['.glb', '.gltf', '.usdz']

/** Those of programs that draw and print. A page has no use for them, and browsers open some as pages of their own. */
const DE_PROGRAMA = [
  ...['.fbx', '.obj', '.mtl', '.stl', '.ply', '.dae', '.3ds', '.blend', '.abc'],
  ...['.usd', '.usda', '.usdc'],
]

const FORMAS_E_IMAGENS = [
  '.bin',
  ...['.png', '.jpg', '.jpeg', '.webp', '.avif', '.gif', '.bmp', '.tga', '.tif', '.tiff'],
  ...['.hdr', '.exr', '.ktx', '.ktx2', '.basis', '.dds'],
]

const um = (formatos: readonly string[], nome: string) =>
  formatos.includes(extname(nome).toLowerCase()) && !rodaNoHost(nome)

/** Without an ending, a server may take a licence for a page. */
const ehDaPagina = (nome: string) =>
  um([...DE_PAGINA, ...FORMAS_E_IMAGENS], nome) || (ehLicenca(nome) && um(['.txt'], nome))

/** Whether a file of an archive belongs to the model in it. */
export const ehDoObjeto = (nome: string): boolean => ehDaPagina(nome) || um(DE_PROGRAMA, nome)

/** Whether a file in the folder of a downloaded model goes along into a site. */
export const vaiAoSite = (rel: string): boolean =>
  [CREDITO, FONTE].includes(rel) || ehDaPagina(rel.slice(rel.lastIndexOf('/') + 1))

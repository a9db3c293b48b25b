// Images for the map's stand-in: a coast with a few towns, drawn anew for each image from the same shapes, so that neighbours
// fit together.
import sharp from 'sharp'

export interface Cidade {
  nome: string
  uf: string
  lat: number
  lng: number
  /** A neighbour of the first one: from afar, its name isn't written. */
  vizinha?: boolean
}

export const CIDADES: readonly Cidade[] = [
  { nome: 'Santos', uf: 'SP', lat: -23.955, lng: -46.333 },
  { nome: 'São Vicente', uf: 'SP', lat: -23.959, lng: -46.389, vizinha: true },
  { nome: 'Guarujá', uf: 'SP', lat: -23.957, lng: -46.277, vizinha: true },
  { nome: 'Belo Horizonte', uf: 'MG', lat: -19.92, lng: -43.94 },
  { nome: 'Porto Alegre', uf: 'RS', lat: -30.03, lng: -51.2 },
  { nome: 'Brasília', uf: 'DF', lat: -15.79, lng: -47.88 },
  { nome: 'Salvador', uf: 'BA', lat: -12.9, lng: -38.6 },
  { nome: 'Recife', uf: 'PE', lat: -8.05, lng: -35 },
  { nome: 'Belém', uf: 'PA', lat: -1.4, lng: -48.4 },
  { nome: 'Manaus', uf: 'AM', lat: -3.1, lng: -60 },
]

/** Shapes are measured as they are seen at this zoom, from the middle of Santos. */
const ZOOM = 13

function noMundo({ lat, lng }: Pick<Cidade, 'lat' | 'lng'>): [x: number, y: number] {
  const mundo = 256 * 2 ** ZOOM
  const y = Math.asinh(Math.tan((lat * Math.PI) / 180)) / Math.PI
  return [((lng + 180) / 360) * mundo, ((1 - y) / 2) * mundo]
}
const [X0, Y0] = noMundo(CIDADES[0]!)
const lugar = (ponto: Pick<Cidade, 'lat' | 'lng'>): [x: number, y: number] => {
  const [x, y] = noMundo(ponto)
  return [Math.round(x - X0), Math.round(y - Y0)]
}

/**
 * The coast of South America, in degrees, from the Caribbean eastwards to Santos and from there around the
 * other side.
 */
const NORTE =
  '12.4,-71.7 10.6,-64 8.5,-60 5.9,-55 4.2,-51.5 0,-50 -2.5,-44 -2.8,-40 -5.1,-35.5 -8,-34.8 -13,-38.4 -18,-39.5 -21,-40.9 -23,-42 -23,-43.4 -23.3,-44.7 -23.8,-45.4'
const SUL =
  '-24.7,-47.4 -25.9,-48.6 -28.5,-48.8 -32.1,-52.1 -34.9,-55 -34,-58.4 -38,-57.6 -39,-62 -47,-66 -52,-68.5 -55,-66 -55.5,-69 -50,-75 -42,-74 -37,-73.5 -30,-71.5 -18.4,-70.3 -14,-76.2 -6,-81.1 -1,-80.5 2,-78.8 7.2,-77.9 9,-76.5 11.2,-74.2'
const PRAIA =
  '560,80 470,140 440,110 290,108 245,150 212,120 196,60 130,70 110,100 -190,118 -220,148 -250,116 -410,110 -560,165'
const emPontos = (graus: string) =>
  graus.split(' ').map(par => {
    const [lat, lng] = par.split(',').map(Number)
    return lugar({ lat: lat!, lng: lng! }).join()
  })
const TERRA = [...emPontos(NORTE), PRAIA, ...emPontos(SUL)].join(' ')

const traco = (cor: string, largura: number, caminho: string) =>
  `<path d="${caminho}" fill="none" stroke="${cor}" stroke-width="${largura}" stroke-linejoin="round"/>`
const estrada = (cor: string, borda: string, largura: number, caminho: string) =>
  traco(borda, largura + 2, caminho) + traco(cor, largura, caminho)

/** The map as SVG. `px` is the size of a pixel of the image. Seen from afar, streets get thinner. */
function desenho(px: number): string {
  const rua = Math.min(1, px)
  const bairros = CIDADES.map(cidade => {
    const [x, y] = lugar(cidade)
    return `<g transform="translate(${x} ${y}) rotate(${x % 9})"><path d="M-125-95L95-110 130 60 105 92-115 98z" fill="url(#ruas)"/></g>`
  })
  // From afar, the names of neighbours would lie over each other.
  const nomes = CIDADES.filter(({ vizinha }) => px < 4 || !vizinha).map(cidade => {
    const [x, y] = lugar(cidade)
    return `<text transform="translate(${x} ${y - 30 * rua}) scale(${px})">${cidade.nome}</text>`
  })
  return `<defs><pattern id="ruas" width="17" height="13" patternUnits="userSpaceOnUse">
<path d="M0 0h17v13H0z" fill="#dfdcd7"/><path d="M0 0h17M0 0v13" stroke="#fff" stroke-width="${3 * rua}"/></pattern></defs>
<path d="M${TERRA}z" fill="#f2efe9" stroke="#f5e6b4" stroke-width="${6 * rua}"/>
${bairros.join('')}
<path d="M-215-30Q-190-120-130-110T-115 30Q-100 100-160 104T-215-30zM-225-165L-105-195-85-145-180-115z" fill="#b5d6a1"/>
<path d="M22 16h52v36h-52zM330-40l38 6-6 34-36-6z" fill="#c8e8b4"/>
${traco('#aad3df', 52, 'M-20-900Q60-260 160-150T170 110')}
${traco('#aad3df', 20, 'M-900-90Q-500-100-380-170T60-320')}
${estrada('#e892a2', '#d8677c', 7 * rua, 'M-900-130Q-300-240 80-165L200-165Q400-140 900-240')}
${estrada('#f9d29c', '#d9a35c', 6 * rua, 'M-540-62L-230-50Q-150-50-110-100T60-130Q130-110 135 0T90 92L-160 100-230 92-400 100M228-100Q255 0 235 88L450 86')}
${estrada('#f3f3a8', '#c9c98a', 4 * rua, 'M-40-120L-28 95M50-130L58 95M-88 16L142 2M-435-22L-230-10M-338-100L-320 106M232 16L428 2M328-100L335 106')}
<g font-family="sans-serif" font-size="15" stroke-width="3" text-anchor="middle" fill="#333" stroke="#fff" stroke-opacity=".7" paint-order="stroke">${nomes.join('')}</g>`
}

/** One image of the map, as a PNG. */
export function desenhar(z: number, x: number, y: number): Promise<Buffer> {
  const lado = 256 * 2 ** (ZOOM - z)
  const vista = [x * lado - X0, y * lado - Y0, lado, lado].join(' ')
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256" viewBox="${vista}">
<rect x="${x * lado - X0}" y="${y * lado - Y0}" width="${lado}" height="${lado}" fill="#aad3df"/>${desenho(lado / 256)}</svg>`
  return sharp(Buffer.from(svg)).png({ palette: true }).toBuffer()
}

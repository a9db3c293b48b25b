// A small glTF model as others publish them: a vase, turned from the line of its wall and painted.
import sharp from 'sharp'

/** Distance from the axis and height, in metres. */
type Ponto = readonly [raio: number, altura: number]

export interface Vaso {
  /** Part of the names of the model's files. */
  id: string
  /** "#rrggbb" */
  cor: string
  /** The wall from the foot to the rim; curves join the points. */
  perfil?: readonly Ponto[]
}

export interface ArquivosDoVaso {
  /** The text of the model, which names its two other files: ID.bin and textures/ID_diff.png. */
  gltf: string
  /**
   * Positions, normals, texture coordinates and triangle indices lie here one after another, in
   * the order that the bufferViews of the model count on.
   */
  bin: Uint8Array
  textura: Uint8Array
}

/**
 * A profile runs from foot to rim. The rim must be higher than the foot, as tornear and
 * desenharVaso divide by the difference, and each radius larger than ESPESSURA, or the inner wall
 * would cross the axis.
 */
const PERFIL: readonly Ponto[] = [
  [0.05, 0],
  [0.1, 0.1],
  [0.07, 0.22],
  [0.04, 0.28],
  [0.06, 0.32],
]
const ESPESSURA = 0.006
const POR_CURVA = 6
const POR_VOLTA = 48

/** A Catmull-Rom curve, which passes through every point. */
function alisar(pontos: readonly Ponto[]): Ponto[] {
  const entre = (i: number, t: number, eixo: 0 | 1) => {
    // The first and last points stand in for the neighbours they lack: in the first span a and b
    // are both point 0.
    const [a, b, c, d] = [-1, 0, 1, 2].map(
      passo => pontos[Math.min(Math.max(i + passo, 0), pontos.length - 1)]![eixo],
    ) as [number, number, number, number]
    // At t = 0 this gives b and at t = 1 it gives c, so that neighbouring spans meet.
    return b + (t / 2) * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)))
  }
  const curvas = pontos.slice(1).flatMap((_, i) =>
    Array.from({ length: POR_CURVA }, (_, passo): Ponto => {
      const t = passo / POR_CURVA
      return [entre(i, t, 0), entre(i, t, 1)]
    }),
  )
  // No span reaches t = 1, so the last point is added by hand. Five points give 4 × 6 + 1 = 25.
  return [...curvas, pontos.at(-1)!]
}

function tornear(perfil: readonly Ponto[]) {
  const parede = alisar(perfil)
  const [[, pe], [, borda]] = [parede[0]!, parede.at(-1)!]
  const fundo = pe + ESPESSURA
  // Squeezes the inner wall between the raised floor and the same rim. With heights 0 to 0.32 the
  // factor is 0.314 / 0.32 = 0.98125, and the rim stays level.
  const maisRasa = (borda - fundo) / (borda - pe)
  // Reversed, the inner wall goes on from the rim down to the floor. This direction turns its
  // normals and triangles towards the hollow.
  const dentro = parede
    .map(([raio, altura]): Ponto => [raio - ESPESSURA, fundo + (altura - pe) * maisRasa])
    .reverse()
  /** The vase in strips, with hard edges between them. */
  const tiras: readonly (readonly Ponto[])[] = [
    [[0, pe], parede[0]!],
    parede,
    [parede.at(-1)!, dentro[0]!],
    dentro,
    [dentro.at(-1)!, [0, fundo]],
  ]

  const posicoes: number[] = []
  const normais: number[] = []
  const uvs: number[] = []
  const indices: number[] = []
  for (const tira of tiras)
    tira.forEach(([raio, altura], i) => {
      // Only points of the same strip count as neighbours. Where strips meet, each has its own
      // vertices and normals, which keeps the edge hard.
      const [antes, depois] = [tira[i - 1] ?? tira[i]!, tira[i + 1] ?? tira[i]!]
      const [dr, da] = [depois[0] - antes[0], depois[1] - antes[1]]
      const passo = Math.hypot(dr, da)
      // Each ring has 49 vertices, not 48: the first and last share a place, but their texture
      // coordinates are 1 and 0, so the painting closes without running backwards across the seam.
      for (let j = 0; j <= POR_VOLTA; j++) {
        const a = posicoes.length / 3
        const angulo = (j / POR_VOLTA) * 2 * Math.PI
        const [x, z] = [Math.cos(angulo), Math.sin(angulo)]
        posicoes.push(raio * x, altura, raio * z)
        // The direction along the profile, turned by a right angle: a wall that rises straight up
        // gets a normal straight outwards, and the underside, drawn from the axis out, one
        // straight down.
        normais.push((da / passo) * x, -dr / passo, (da / passo) * z)
        // Only the outside is painted.
        uvs.push(1 - j / POR_VOLTA, tira === parede ? (borda - altura) / (borda - pe) : 1)
        // The last ring of a strip and the last vertex of a ring begin no new face.
        if (depois === tira[i] || j === POR_VOLTA) continue
        // The same angle on the next ring, whose vertices are pushed only in the next round.
        const acima = a + POR_VOLTA + 1
        // On the axis a whole ring falls into one point, so one of the two triangles would have no
        // area and is left out.
        if (raio) indices.push(a, acima, a + 1)
        if (depois[0]) indices.push(a + 1, acima, acima + 1)
      }
    })
  return { posicoes, normais, uvs, indices }
}

/**
 * Eight waves of 32 units fill the width of 256 exactly, so the left and right edges fit together
 * around the vase.
 */
const pintura = (cor: string) => `
  <rect width="256" height="128" fill="${cor}"/>
  <g fill="none" stroke="#fff" stroke-opacity=".8" stroke-width="3">
    <path d="M0 36h256M0 92h256"/>
    <path d="M0 64${'q8 -36 16 0t16 0'.repeat(8)}"/>
  </g>`

/** Every part of a binary file begins at a multiple of four bytes. */
const completar = (bytes: Uint8Array, com = 0) => Buffer.concat([bytes, Buffer.alloc(-bytes.length & 3, com)])

export async function fazerVaso({ id, cor, perfil = PERFIL }: Vaso): Promise<ArquivosDoVaso> {
  const { posicoes, normais, uvs, indices } = tornear(perfil)
  const floats = [posicoes, normais, uvs].map(valores => new Float32Array(valores))
  // The indices are 16 bits wide, so a model may have at most 65,536 vertices. The usual profile
  // makes 56 rings of 49, which is 2,744.
  const partes = [...floats, new Uint16Array(indices)].map(({ buffer }) => new Uint8Array(buffer))
  const bin = completar(Buffer.concat(partes))

  // The bounds come from the values as rounded to 32 bits, so they match what the file holds.
  const eixo = (qual: number) => floats[0]!.filter((_, i) => i % 3 === qual)
  const FLOAT = { componentType: 5126, count: posicoes.length / 3 }
  const gltf = {
    asset: { version: '2.0' },
    scene: 0,
    scenes: [{ nodes: [0] }],
    nodes: [{ name: id, mesh: 0 }],
    meshes: [
      { primitives: [{ attributes: { POSITION: 0, NORMAL: 1, TEXCOORD_0: 2 }, indices: 3, material: 0 }] },
    ],
    materials: [
      {
        pbrMetallicRoughness: { baseColorTexture: { index: 0 }, metallicFactor: 0, roughnessFactor: 0.4 },
      },
    ],
    textures: [{ source: 0 }],
    images: [{ uri: `textures/${id}_diff.png` }],
    accessors: [
      {
        ...{ bufferView: 0, type: 'VEC3', ...FLOAT },
        min: [0, 1, 2].map(qual => Math.min(...eixo(qual))),
        max: [0, 1, 2].map(qual => Math.max(...eixo(qual))),
      },
      { bufferView: 1, type: 'VEC3', ...FLOAT },
      { bufferView: 2, type: 'VEC2', ...FLOAT },
      { bufferView: 3, type: 'SCALAR', componentType: 5123, count: indices.length },
    ],
    bufferViews: partes.map(({ length }, i) => ({
      buffer: 0,
      byteOffset: partes.slice(0, i).reduce((soma, parte) => soma + parte.length, 0),
      byteLength: length,
      target: i === 3 ? 34963 : 34962,
    })),
    buffers: [{ uri: `${id}.bin`, byteLength: bin.length }],
  }
  const textura = await emPng(emSvg(256, 128, pintura(cor)))
  return { gltf: JSON.stringify(gltf), bin, textura }
}

/** The model with its other files in one, as `.glb`. */
export function emGlb({ gltf, bin, textura }: ArquivosDoVaso): Uint8Array {
  const cena = JSON.parse(gltf)
  const corpo = completar(Buffer.concat([bin, textura]))
  // The picture starts where bin ends, which fazerVaso has already filled up to a multiple of
  // four.
  cena.bufferViews.push({ buffer: 0, byteOffset: bin.length, byteLength: textura.length })
  cena.images = [{ bufferView: cena.bufferViews.length - 1, mimeType: 'image/png' }]
  // A buffer without a uri means the binary block of the same file.
  cena.buffers = [{ byteLength: corpo.length }]
  // JSON is filled up with spaces, which a parser skips; zeros would make it invalid.
  const json = completar(Buffer.from(JSON.stringify(cena)), 0x20)

  const bloco = (tipo: string, bytes: Uint8Array) => {
    const cabeca = Buffer.alloc(8)
    cabeca.writeUInt32LE(bytes.length)
    cabeca.write(tipo, 4, 'latin1')
    return [cabeca, bytes]
  }
  const cabeca = Buffer.from('glTF\x02\0\0\0\0\0\0\0', 'latin1')
  const tudo = Buffer.concat([cabeca, ...bloco('JSON', json), ...bloco('BIN\0', corpo)])
  // The total includes the header and both blocks, so it can be written only now.
  tudo.writeUInt32LE(tudo.length, 8)
  return tudo
}

const emSvg = (largura: number, altura: number, dentro: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${largura} ${altura}">${dentro}</svg>`

/** The same vase as SVG, on a ground or none; `girando` moves its painting around it. */
export function desenharVaso(
  { cor, perfil = PERFIL }: Omit<Vaso, 'id'>,
  largura: number,
  altura: number,
  { girando = false, chao: fundo = '#e9e7e3' } = {},
): string {
  const parede = alisar(perfil)
  const [pe, borda] = [parede[0]![1], parede.at(-1)![1]]
  const bojo = Math.max(...parede.map(([raio]) => raio))
  // The tighter of the two limits wins. The usual vase on 400 × 400 gets min(304 / 0.32, 168 /
  // 0.1) = 950 and stands 304 high.
  const escala = Math.min((altura * 0.76) / (borda - pe), (largura * 0.42) / bojo)
  // Here chao is the height of the ground line; the option of that name, a colour, is called fundo
  // inside.
  const [meio, chao] = [largura / 2, altura * 0.9]
  const lado = (sinal: number) =>
    parede.map(([raio, y]) => `${meio + sinal * raio * escala},${chao - (y - pe) * escala}`)
  // Up the left side and down the right one, so the outline doesn't cross itself.
  const contorno = [...lado(-1), ...lado(1).reverse()].join(' ')
  const [raio, boca] = [bojo * escala, parede.at(-1)![0] * escala]
  const topo = chao - (borda - pe) * escala
  const corpo = `x="${meio - raio}" y="${topo}" width="${2 * raio}" height="${chao - topo}"`
  // The view moves by 32 units, one wave, so the repetition shows no jump.
  const volta = girando
    ? '<animate attributeName="viewBox" from="32 0 128 128" to="0 0 128 128" dur="2s" repeatCount="indefinite"/>'
    : ''
  return emSvg(
    largura,
    altura,
    `<clipPath id="corpo"><polygon points="${contorno}"/></clipPath>
    <linearGradient id="luz">
      <stop stop-opacity=".45"/>
      <stop offset=".3" stop-color="#fff" stop-opacity=".25"/>
      <stop offset=".55" stop-color="#fff" stop-opacity="0"/>
      <stop offset="1" stop-opacity=".5"/>
    </linearGradient>
    <rect width="100%" height="100%" fill="${fundo}"/>
    <ellipse cx="${meio}" cy="${chao}" rx="${raio * 1.1}" ry="${altura * 0.03}" opacity=".18"/>
    <g clip-path="url(#corpo)">
      <svg ${corpo} viewBox="0 0 128 128" preserveAspectRatio="none">${volta}${pintura(cor)}</svg>
      <rect ${corpo} fill="url(#luz)"/>
    </g>
    <ellipse cx="${meio}" cy="${topo}" rx="${boca}" ry="${boca * 0.16}" fill="${cor}"/>
    <ellipse cx="${meio}" cy="${topo}" rx="${boca * 0.9}" ry="${boca * 0.12}" opacity=".55"/>`,
  )
}

export const emPng = (svg: string): Promise<Buffer> => sharp(Buffer.from(svg)).png().toBuffer()

// A site's photographs and files, beside what the same work costs with the image library or the system's own tools.
import { execFile } from 'node:child_process'
import { mkdir, writeFile } from 'node:fs/promises'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { promisify } from 'node:util'
import sharp from 'sharp'
import { processarPasta } from '../../main/site/fotos/fotos'
import { LARGURAS } from '../../main/site/fotos/imagens'
import { comparar, temPendencia } from '../../main/site/oficial/espelho'
import { copiarParaTrabalho } from '../../main/site/projetos/copia'
import { emPasta, medir } from './medir'

const executar = promisify(execFile)

/** Of 12 megapixels, with as much to see in them as a camera finds. */
async function fotografar(): Promise<Buffer> {
  // Gaussian noise around a middle grey, drawn at 500 by 375. Enlarged eight times to 4,000 by
  // 3,000, each grain becomes a soft patch, so the JPEG has detail to encode all over without
  // being noise from pixel to pixel.
  const manchas = {
    width: 500,
    height: 375,
    channels: 3,
    noise: { type: 'gaussian', mean: 128, sigma: 50 },
  } as const
  const pequena = await sharp({ create: { ...manchas, background: '#000' } })
    .png()
    .toBuffer()
  return sharp(pequena).resize(4_000, 3_000).jpeg({ quality: 90 }).toBuffer()
}

export const medirFotos = (quantas: number, vezes: number) =>
  emPasta(async pasta => {
    // The picture is made once, outside the timed steps, and the same bytes are written under each
    // name.
    const foto = await fotografar()
    const nomes = Array.from({ length: quantas }, (_, i) => `${i}.jpg`)
    // This setting belongs to the process as a whole, not to the calls in `converter` alone.
    sharp.concurrency(availableParallelism())
    // The plain way: each width is read and decoded from the original again, and all widths start
    // at once.
    const converter = (origem: string, nome: string) =>
      Promise.all(
        LARGURAS.map(largura =>
          sharp(join(origem, nome))
            .resize(largura)
            .webp({ quality: 82 })
            .toFile(join(origem, `${nome}-${largura}.webp`)),
        ),
      )

    const tempos = { mivo: [] as number[], biblioteca: [] as number[] }
    for (let i = 0; i < vezes; i++) {
      // A folder of its own for each round, so that nothing converted in an earlier round is found
      // there. The library's files land beside the photographs only after Mivo's time has been
      // taken.
      const realRoot = join(pasta, `${i}`, 'site')
      const fotos = join(realRoot, 'fotos')
      await mkdir(fotos, { recursive: true })
      await Promise.all(nomes.map(nome => writeFile(join(fotos, nome), foto)))
      // Runs the step it is given and nothing else, so no work of saving around it enters the
      // time.
      const guardar = (passo: () => Promise<void>) => passo()
      const pedido = { realRoot, endereco: '/img/', guardar, onLog() {} }
      tempos.mivo.push(await medir(() => processarPasta(pedido, 'fotos')))
      tempos.biblioteca.push(await medir(() => Promise.all(nomes.map(nome => converter(fotos, nome)))))
    }
    return tempos
  })

/**
 * Files come in whole folders: 250 would make three folders and 300 files, so `quantos` should be
 * a multiple of this.
 */
const POR_PASTA = 100
/** What has changed only now is always read again, as some disks count time in steps. */
const RECENTE_MS = 3_000

/** Bringing a folder in, which takes two copies, and comparing these two: byte by byte, and for a hint. */
export const medirCopias = (quantos: number, vezes: number) =>
  emPasta(async pasta => {
    const dela = join(pasta, 'dela')
    for (let i = 0; i < quantos / POR_PASTA; i++) {
      await mkdir(join(dela, `${i}`), { recursive: true })
      const arquivos = Array.from({ length: POR_PASTA }, (_, j) => join(dela, `${i}`, `${j}.html`))
      // Sizes grow within a folder: file 0 is empty, and file 99 has its text 990 times.
      await Promise.all(arquivos.map((arquivo, j) => writeFile(arquivo, `${i} ${j} `.repeat(10 * j))))
    }
    const copias = { mivo: [] as number[], sistema: [] as number[] }
    // Declared outside the loop because the comparisons below use the pair that the last round
    // left.
    let [oficial, copia] = ['', '']
    for (let i = 0; i < vezes; i++) {
      ;[oficial, copia] = [join(pasta, `${i}`, 'oficial'), join(pasta, `${i}`, 'copia')]
      const trazer = async () => {
        await copiarParaTrabalho(dela, oficial)
        await copiarParaTrabalho(oficial, copia)
      }
      const copiar = async () => {
        // Two copies one after the other, as in `trazer`, though both are read from the first
        // folder here.
        for (const nome of ['uma', 'outra']) await executar('cp', ['-r', dela, join(pasta, `${i}`, nome)])
      }
      copias.mivo.push(await medir(trazer))
      copias.sistema.push(await medir(copiar))
    }

    await pausa(RECENTE_MS)
    // Not timed: the measured calls below are then repetitions of one that has already been made
    // on this pair.
    await temPendencia(copia, oficial)
    const comparacoes = { mivo: [] as number[], aviso: [] as number[], sistema: [] as number[] }
    for (let i = 0; i < vezes; i++) {
      comparacoes.mivo.push(await medir(() => comparar(copia, oficial)))
      comparacoes.aviso.push(await medir(() => temPendencia(copia, oficial)))
      // `diff` ends with an error code when it finds a difference, and that would reject here, so
      // the two copies have to be equal.
      comparacoes.sistema.push(await medir(() => executar('diff', ['-rq', copia, oficial])))
    }
    return { copias, comparacoes }
  })

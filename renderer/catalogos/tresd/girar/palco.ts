// A model on a turntable: it turns, and the light keeps its place. Nothing is drawn while nothing moves or nobody can see it.
import { Group, NeutralToneMapping, PerspectiveCamera, Scene, Vector3, WebGLRenderer } from 'three'
import { type Resultado, recusa } from '../../../../shared/registros/resultado'
import type { ArquivoDe3D } from '../../../../shared/registros/tresd'
import { fundoDe } from './fundo'
import { estudio } from './luz'
import { montar, type Objeto } from './objeto'
import { PontoDeVista } from './pontoDeVista'

/** The camera's angle of view, in degrees. */
const ABERTURA = 22
/** How much further away the camera stands than it must for all of the model to show. */
const FOLGA = 1.1
/** The longest step in time that is drawn: after a pause, the model goes on from where it was. */
const MAIOR_PASSO_S = 0.1

/** Shows the model in `quadro` until `fechar`. */
export async function apresentar(
  quadro: HTMLElement,
  arquivos: readonly ArquivoDe3D[],
): Promise<Resultado<{ fechar: () => void }>> {
  let renderer: WebGLRenderer
  try {
    renderer = new WebGLRenderer({ antialias: true })
  } catch {
    return recusa('este computador não consegue mostrar 3D')
  }
  let objeto: Objeto
  try {
    objeto = await montar(arquivos)
  } catch (erro) {
    console.error(erro)
    largar(renderer)
    return recusa('este modelo não abre aqui dentro')
  }
  // The person may have closed the stage meanwhile.
  if (quadro.isConnected) return { ok: true, fechar: girar(quadro, renderer, objeto) }
  largar(renderer, objeto.imagens)
  return { ok: true, fechar: () => {} }
}

function largar(renderer: WebGLRenderer, imagens: readonly ImageBitmap[] = []): void {
  for (const imagem of imagens) imagem.close()
  renderer.dispose()
  // Takes everything off the graphics card at once; otherwise it would wait for the garbage collector.
  renderer.forceContextLoss()
}

function girar(
  quadro: HTMLElement,
  renderer: WebGLRenderer,
  { cena: objeto, caixa, imagens }: Objeto,
): () => void {
  const { domElement: tela } = renderer
  renderer.toneMapping = NeutralToneMapping

  objeto.position.sub(caixa.getCenter(new Vector3()))
  const { x, y, z } = caixa.getSize(new Vector3())
  const tamanho = { raio: Math.hypot(x, z) / 2, meia: y / 2 }
  const alcance = Math.hypot(x, y, z) / 2
  const prato = new Group().add(objeto)
  const cena = new Scene().add(prato)
  cena.environment = estudio()
  const camera = new PerspectiveCamera(ABERTURA)

  let pedido = 0
  let antes = 0
  let aVista = false

  function desenhar(): void {
    const { volta: angulo, altura, perto } = ponto.vista
    const longe = FOLGA * paraCaber(tamanho, altura, camera.aspect) * Math.exp(-perto)
    prato.rotation.y = angulo
    camera.position.set(0, Math.sin(altura) * longe, Math.cos(altura) * longe)
    camera.lookAt(0, 0, 0)
    camera.near = Math.max(longe - alcance, alcance / 100)
    camera.far = longe + alcance
    camera.updateProjectionMatrix()
    renderer.render(cena, camera)
  }
  function pintarFundo(): void {
    cena.background = fundoDe(quadro)
    pedir()
  }
  function passar(agora: number): void {
    pedido = 0
    const move = ponto.passar(antes && Math.min((agora - antes) / 1000, MAIOR_PASSO_S))
    antes = move ? agora : 0
    desenhar()
    if (move) pedir()
  }
  function pedir(): void {
    if (aVista) pedido ||= requestAnimationFrame(passar)
  }

  const ponto = new PontoDeVista(quadro, pedir)
  const medida = new ResizeObserver(entradas => {
    const { inlineSize, blockSize } = entradas[0]!.devicePixelContentBoxSize[0]!
    renderer.setSize(inlineSize, blockSize, false)
    camera.aspect = inlineSize / blockSize
    // Drawn at once, as a new size empties the canvas.
    desenhar()
  })
  const visao = new IntersectionObserver(entradas => {
    aVista = entradas.at(-1)!.isIntersecting
    pedir()
  })
  const tema = new MutationObserver(pintarFundo)
  pintarFundo()
  quadro.append(tela)
  tema.observe(document.documentElement, { attributeFilter: ['data-theme'] })
  medida.observe(tela, { box: 'device-pixel-content-box' })
  visao.observe(tela)
  tela.addEventListener('webglcontextrestored', pedir)

  return () => {
    cancelAnimationFrame(pedido)
    medida.disconnect()
    visao.disconnect()
    tema.disconnect()
    ponto.fechar()
    tela.remove()
    largar(renderer, imagens)
  }
}

/** How far away all of a model shows, however it is turned: it sweeps a cylinder, whose rims must lie within the view. */
function paraCaber({ raio, meia }: { raio: number; meia: number }, altura: number, aspecto: number): number {
  const [seno, cosseno] = [Math.sin(altura), Math.cos(altura)]
  const acima = 1 / Math.tan((ABERTURA / 360) * Math.PI)
  const aoLado = acima / aspecto
  return Math.max(
    meia * Math.abs(seno + cosseno * acima) + raio * Math.abs(cosseno - seno * acima),
    meia * Math.abs(seno - cosseno * acima) + raio * Math.abs(cosseno + seno * acima),
    meia * Math.abs(seno) + raio * Math.hypot(cosseno, aoLado),
  )
}

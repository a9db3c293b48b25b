// How the shared memory tells what a site has: by traces in the text of its files. They are signs, not proof, and they
// are looked for in minified code of any kind, so no pattern may try again from every character of a long run.

export interface Feature {
  id: string
  nome: string
  sinal: RegExp
  /** Must be in the same file as well. */
  confirma?: RegExp
}

const feature = (id: string, nome: string, sinal: RegExp, confirma?: RegExp): Feature => ({
  id,
  nome,
  sinal,
  confirma,
})

/** Groups and features in the order in which they are told. */
export const CATALOGO: readonly { grupo: string; features: readonly Feature[] }[] = [
  {
    grupo: 'estrutura',
    features: [
      feature('multipagina', 'várias páginas', /<a\s[^<>]*href=["'][^"'#:]*\.html?["']/i),
      feature('cabecalho-fixo', 'cabeçalho fixo', /position:\s*(?:sticky|fixed)/i, /header|nav|topo|menu/i),
      feature('nav-mobile', 'menu de celular', /burger|menu-toggle|nav-toggle|menu-mobile|abrir-menu/i),
      feature('rodape-completo', 'rodapé com contato', /<footer[\s>]/i, /tel:|mailto:|cnpj|endere[çc]o/i),
    ],
  },
  {
    grupo: 'conteúdo',
    features: [
      feature(
        'depoimentos',
        'depoimentos',
        /depoimento|testimonial|avalia[çc][õo]es de clientes/i,
        /<blockquote|class=["'][^"']*(?:depoimento|testimonial)/i,
      ),
      feature('faq', 'perguntas frequentes', /<details[\s>]|faq|perguntas frequentes|accordion|acorde[ãa]o/i),
      feature('precos', 'tabela de preços', /pre[çc]o|plano|pricing/i, /R\$\s*\d|\bpor m[êe]s\b|\/m[êe]s/i),
      feature('galeria', 'galeria de imagens', /galeria|gallery|lightbox|fancybox/i, /<img|<picture/i),
      // Not any "case": style sheets are full of "uppercase", and scripts of the keyword.
      feature(
        'portfolio',
        'portfólio de trabalhos',
        /portf[óo]lio|\bcases\b|["'>]case\b|showcase|nossos trabalhos/i,
      ),
      feature('equipe', 'equipe', /nossa equipe|quem somos|our team|equipe[-_]/i),
      feature(
        'numeros',
        'números e provas',
        /(?:\+\s?|mais de\s+)[\d.]+\s*(?:mil\s*)?(?:anos|clientes|obras|projetos|sites|alunos|m²)|anos de experi[êe]ncia|clientes atendidos/i,
      ),
    ],
  },
  {
    grupo: 'conversão',
    features: [
      feature('formulario', 'formulário de contato', /<form[\s>]/i),
      feature('whatsapp', 'botão de WhatsApp', /wa\.me\/|whatsapp/i),
      feature('telefone', 'ligar direto', /href=["']tel:/i),
      feature(
        'cta-fixo',
        'chamada fixa na tela',
        /cta[-_]?(?:fixo|flutuante|float|sticky)|floating[-_]?(?:cta|button)/i,
      ),
      feature(
        'contagem',
        'contagem regressiva',
        /countdown|contagem[-_ ]regressiva/i,
        /setInterval|requestAnimationFrame/i,
      ),
    ],
  },
  {
    grupo: 'interação',
    features: [
      feature(
        'animacao-entrada',
        'animação ao rolar',
        /IntersectionObserver/i,
        /reveal|fade|anima|aos-|in-view/i,
      ),
      feature('rolagem-suave', 'rolagem suave', /scroll-behavior:\s*smooth|behavior:\s*["']smooth["']/i),
      feature('carrossel', 'carrossel', /swiper|carousel|carrossel|splide|keen-slider/i),
      feature('tema-escuro', 'tema escuro', /prefers-color-scheme:\s*dark|data-theme=["']dark|\.dark\b/i),
      feature('mapa', 'mapa incorporado', /google\.[a-z.]{2,6}\/maps\/embed|maps\.google\.|openstreetmap/i),
      feature('video', 'vídeo', /<video[\s>]|youtube(?:-nocookie)?\.com\/embed\/|player\.vimeo\.com/i),
    ],
  },
  {
    grupo: 'técnica',
    features: [
      feature('imagem-responsiva', 'imagem responsiva', /srcset=|<picture[\s>]/i),
      feature('webp', 'imagens em WebP/AVIF', /\.(?:webp|avif)["')\s]/i),
      feature('lazy', 'carregamento adiado', /loading=["']lazy["']/i),
      feature('og', 'prévia em rede social', /property=["']og:|name=["']twitter:/i),
      feature('schema', 'dados estruturados', /application\/ld\+json/i),
      feature('analytics', 'medição de acesso', /googletagmanager|gtag\(|plausible|matomo|umami/i),
      feature('tailwind', 'Tailwind', /tailwind/i),
      feature('alpine', 'Alpine.js', /\bx-data\b|alpinejs/i),
      feature('gsap', 'GSAP', /\bgsap\b/i),
      feature('tres-d', '3D na página', /three\.module|THREE\.|<model-viewer|babylonjs/i),
      feature('fonte-propria', 'fonte hospedada', /@font-face/i),
      feature('variaveis-css', 'tokens em CSS', /(?<![a-z0-9-])--[a-z0-9-]+:[^;]/, /;/),
    ],
  },
]

const TODAS = CATALOGO.flatMap(({ features }) => features)

const MAX_CARACTERES = 400_000

/** Adds to `achadas` what a file shows; what is there already isn't looked for again. */
export function detectarFeatures(arquivo: string, achadas: Set<Feature>): void {
  const texto = arquivo.slice(0, MAX_CARACTERES)
  for (const feature of TODAS) {
    const { sinal, confirma } = feature
    if (!achadas.has(feature) && sinal.test(texto) && (!confirma || confirma.test(texto)))
      achadas.add(feature)
  }
}

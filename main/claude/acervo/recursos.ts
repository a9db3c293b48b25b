// How the shared memory finds out what a site has: by traces in the text of its files. They are signs, not proof. Files may
// be minified code of any kind, so no pattern may try again from every character of a long run.

export interface Recurso {
  id: string
  nome: string
  sinal: RegExp
  /** Has to be in the same file as `sinal`. */
  confirma?: RegExp
}

const recurso = (id: string, nome: string, sinal: RegExp, confirma?: RegExp): Recurso => ({
  id,
  nome,
  sinal,
  confirma,
})

/** In the order in which the shared memory tells of them. */
export const CATALOGO: readonly { grupo: string; recursos: readonly Recurso[] }[] = [
  {
    grupo: 'estrutura',
    recursos: [
      recurso('multipagina', 'várias páginas', /<a\s[^<>]*href=["'][^"'#:]*\.html?["']/i),
      recurso('cabecalho-fixo', 'cabeçalho fixo', /position:\s*(?:sticky|fixed)/i, /header|nav|topo|menu/i),
      recurso('nav-mobile', 'menu de celular', /burger|menu-toggle|nav-toggle|menu-mobile|abrir-menu/i),
      recurso('rodape-completo', 'rodapé com contato', /<footer[\s>]/i, /tel:|mailto:|cnpj|endere[çc]o/i),
    ],
  },
  {
    grupo: 'conteúdo',
    recursos: [
      recurso(
        'depoimentos',
        'depoimentos',
        /depoimento|testimonial|avalia[çc][õo]es de clientes/i,
        /<blockquote|class=["'][^"']*(?:depoimento|testimonial)/i,
      ),
      recurso('faq', 'perguntas frequentes', /<details[\s>]|faq|perguntas frequentes|accordion|acorde[ãa]o/i),
      recurso('precos', 'tabela de preços', /pre[çc]o|plano|pricing/i, /R\$\s*\d|\bpor m[êe]s\b|\/m[êe]s/i),
      recurso('galeria', 'galeria de imagens', /galeria|gallery|lightbox|fancybox/i, /<img|<picture/i),
      // Not any "case": style sheets are full of "uppercase", and scripts of the keyword.
      recurso(
        'portfolio',
        'portfólio de trabalhos',
        /portf[óo]lio|\bcases\b|["'>]case\b|showcase|nossos trabalhos/i,
      ),
      recurso('equipe', 'equipe', /nossa equipe|quem somos|our team|equipe[-_]/i),
      recurso(
        'numeros',
        'números e provas',
        /(?:\+\s?|mais de\s+)[\d.]+\s*(?:mil\s*)?(?:anos|clientes|obras|projetos|sites|alunos|m²)|anos de experi[êe]ncia|clientes atendidos/i,
      ),
    ],
  },
  {
    grupo: 'conversão',
    recursos: [
      recurso('formulario', 'formulário de contato', /<form[\s>]/i),
      recurso('whatsapp', 'botão de WhatsApp', /wa\.me\/|whatsapp/i),
      recurso('telefone', 'ligar direto', /href=["']tel:/i),
      recurso(
        'cta-fixo',
        'chamada fixa na tela',
        /cta[-_]?(?:fixo|flutuante|float|sticky)|floating[-_]?(?:cta|button)/i,
      ),
      recurso(
        'contagem',
        'contagem regressiva',
        /countdown|contagem[-_ ]regressiva/i,
        /setInterval|requestAnimationFrame/i,
      ),
    ],
  },
  {
    grupo: 'interação',
    recursos: [
      recurso(
        'animacao-entrada',
        'animação ao rolar',
        /IntersectionObserver/i,
        /reveal|fade|anima|aos-|in-view/i,
      ),
      recurso('rolagem-suave', 'rolagem suave', /scroll-behavior:\s*smooth|behavior:\s*["']smooth["']/i),
      recurso('carrossel', 'carrossel', /swiper|carousel|carrossel|splide|keen-slider/i),
      recurso('tema-escuro', 'tema escuro', /prefers-color-scheme:\s*dark|data-theme=["']dark|\.dark\b/i),
      recurso('mapa', 'mapa incorporado', /google\.[a-z.]{2,6}\/maps\/embed|maps\.google\.|openstreetmap/i),
      recurso('video', 'vídeo', /<video[\s>]|youtube(?:-nocookie)?\.com\/embed\/|player\.vimeo\.com/i),
    ],
  },
  {
    grupo: 'técnica',
    recursos: [
      recurso('imagem-responsiva', 'imagem responsiva', /srcset=|<picture[\s>]/i),
      recurso('webp', 'imagens em WebP/AVIF', /\.(?:webp|avif)["')\s]/i),
      recurso('lazy', 'carregamento adiado', /loading=["']lazy["']/i),
      recurso('og', 'prévia em rede social', /property=["']og:|name=["']twitter:/i),
      recurso('schema', 'dados estruturados', /application\/ld\+json/i),
      recurso('analytics', 'medição de acesso', /googletagmanager|gtag\(|plausible|matomo|umami/i),
      recurso('tailwind', 'Tailwind', /tailwind/i),
      recurso('alpine', 'Alpine.js', /\bx-data\b|alpinejs/i),
      recurso('gsap', 'GSAP', /\bgsap\b/i),
      recurso('tres-d', '3D na página', /three\.module|THREE\.|<model-viewer|babylonjs/i),
      recurso('fonte-propria', 'fonte hospedada', /@font-face/i),
      recurso('variaveis-css', 'tokens em CSS', /(?<![a-z0-9-])--[a-z0-9-]+:[^;]/, /;/),
    ],
  },
]

const TODOS = CATALOGO.flatMap(({ recursos }) => recursos)

const MAX_CARACTERES = 400_000

/** Adds to `achados` what a file shows; what is there already isn't looked for again. */
export function detectarRecursos(arquivo: string, achados: Set<Recurso>): void {
  const texto = arquivo.slice(0, MAX_CARACTERES)
  for (const recurso of TODOS) {
    const { sinal, confirma } = recurso
    if (!achados.has(recurso) && sinal.test(texto) && (!confirma || confirma.test(texto)))
      achados.add(recurso)
  }
}

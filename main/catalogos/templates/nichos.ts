// The trades and kinds of site by which templates are filed. The first row that knows a word of a template's text has it: a
// dashboard for clinics is a dashboard, and "business" says something only where nothing else does.

interface Nicho {
  /**
   * What `nichoDe` answers and `indexar` stores in a template's `nicho`. The stored index is read
   * back without checking it against this list, so after an id is renamed, templates already
   * stored keep the old one until they are indexed again. Each id is unique, in lower case and
   * without accents.
   */
  id: string
  /**
   * Takes no part in the filing, so it can be reworded without moving a template to another trade.
   */
  nome: string
  /**
   * Describes the trade in words, but a word named here files nothing unless `palavras` has it
   * too.
   */
  resumo: string
  /** Whole words. An accented letter ends a word here, so those that begin or end with one are left out. */
  palavras: RegExp
}

/** Any of these words. In "health ?care", the two may stand apart or be written as one. */
const palavras = (...lista: string[]) => new RegExp(`\\b(?:${lista.join('|')})\\b`, 'i')

/**
 * The order of the rows is part of the result, so moving one refiles templates. "Padaria A bakery
 * website html-template" passes by `painel`, `saude`, `beleza` and `pet`, then stops at
 * `restaurante`. "Pet shop" is `pet` because that row stands before `loja`, which knows "shop".
 * Words that turn up in templates of many trades, such as "landing" or "business", belong near the
 * end: "agency landing page" has to reach `tech` before `lancamento`.
 */
export const NICHOS: readonly Nicho[] = [
  {
    id: 'painel',
    nome: 'Painel',
    resumo: 'Área interna: gráficos, tabelas, cadastro.',
    palavras: palavras('admin', 'dashboard', 'painel', 'backoffice', 'crm', 'erp', 'analytics'),
  },
  {
    id: 'saude',
    nome: 'Saúde',
    resumo: 'Clínica, consultório, dentista, laboratório.',
    palavras: palavras(
      ...[
        'clinic',
        'cl[ií]nica',
        'dental',
        'dentist',
        'odonto',
        'medical',
        'medic',
        'doctor',
        'health ?care',
      ],
      ...['hospital', 'physio', 'fisioterapia', 'pharmacy', 'farm[áa]cia', 'nutrition'],
    ),
  },
  {
    id: 'beleza',
    nome: 'Beleza & Estética',
    resumo: 'Salão, barbearia, spa, estética.',
    palavras: palavras(
      ...['salon', 'sal[ãa]o', 'barber', 'barbearia', 'beauty', 'beleza', 'spa', 'hair', 'cabelo', 'nail'],
      ...['makeup', 'maquiagem', 'est[ée]tica', 'wellness', 'massage'],
    ),
  },
  {
    id: 'pet',
    nome: 'Pet & Veterinária',
    resumo: 'Pet shop, clínica veterinária, banho e tosa.',
    palavras: palavras('petshop', 'pet', 'animal ?clinic', 'grooming', 'dog', 'cat'),
  },
  {
    id: 'restaurante',
    nome: 'Alimentação',
    resumo: 'Restaurante, pizzaria, café, cardápio.',
    palavras: palavras(
      ...['restaurant', 'restaurante', 'food', 'cafe', 'coffee', 'bakery', 'padaria', 'pizza', 'burger'],
      ...['menu', 'card[áa]pio', 'recipe', 'catering', 'bar', 'sushi'],
    ),
  },
  {
    id: 'hotel',
    nome: 'Hospedagem & Turismo',
    resumo: 'Hotel, pousada, agência de viagem.',
    palavras: palavras(
      ...['hotel', 'hostel', 'resort', 'pousada', 'booking', 'reserva', 'travel', 'viagem', 'tour'],
      ...['tourism', 'turismo', 'airbnb', 'accommodation'],
    ),
  },
  {
    id: 'educacao',
    nome: 'Educação',
    resumo: 'Escola, curso, cursinho, idiomas.',
    palavras: palavras(
      ...['education', 'educa[çc][ãa]o', 'course', 'curso', 'school', 'escola', 'university', 'academy'],
      ...['academia', 'learning', 'lms', 'e-?learning', 'kindergarten', 'preschool', 'tutor'],
    ),
  },
  {
    id: 'auto',
    nome: 'Automotivo',
    resumo: 'Oficina, concessionária, autoescola.',
    palavras: palavras(
      ...['car ?repair', 'automotive', 'oficina', 'mechanic', 'mec[âa]nica', 'garage', 'auto ?service'],
      ...['car ?wash', 'dealership', 'driving ?school', 'autoescola', 'motor'],
    ),
  },
  {
    id: 'obra',
    nome: 'Construção & Arquitetura',
    resumo: 'Construtora, arquitetura, reforma, interiores.',
    palavras: palavras(
      ...['construction', 'constru[çc][ãa]o', 'constructor', 'builder', 'architect', 'interior ?design'],
      ...['interiores', 'renovation', 'reforma', 'contractor', 'engineering', 'engenharia'],
    ),
  },
  {
    id: 'servicos',
    nome: 'Serviços locais',
    resumo: 'Encanador, dedetizadora, jardinagem, segurança.',
    palavras: palavras(
      ...['encanador', 'pest ?control', 'garden', 'jardinagem', 'paisagismo', 'cleaning', 'limpeza'],
      ...['laundry', 'lavanderia', 'locksmith', 'chaveiro', 'security', 'seguran[çc]a', 'cctv', 'hvac'],
      ...['air ?condition', 'ar-?condicionado', 'painter', 'pintura', 'handyman', 'moving'],
    ),
  },
  {
    id: 'juridico',
    nome: 'Jurídico & Contábil',
    resumo: 'Advocacia, contabilidade, imobiliária, consultoria.',
    palavras: palavras(
      ...['law', 'lawyer', 'attorney', 'legal', 'accounting', 'accountant', 'consulting', 'consultoria'],
      ...['insurance', 'seguros', 'real ?estate', 'notary'],
    ),
  },
  {
    id: 'industria',
    nome: 'Indústria & B2B',
    resumo: 'Metalúrgica, logística, fábrica, agro, energia.',
    palavras: palavras(
      ...['factory', 'f[áa]brica', 'logistic', 'shipping', 'freight', 'transport', 'warehouse', 'welding'],
      ...['solda', 'metal', 'machinery', 'agro', 'farm', 'solar', 'energy', 'energia', 'mining'],
    ),
  },
  {
    id: 'loja',
    nome: 'Loja',
    resumo: 'Vender produto: catálogo, carrinho, checkout.',
    palavras: palavras(
      ...['e-?commerce', 'shop', 'store', 'loja', 'cart', 'checkout', 'product page', 'marketplace'],
      ...['fashion', 'moda', 'boutique'],
    ),
  },
  {
    id: 'evento',
    nome: 'Eventos',
    resumo: 'Casamento, buffet, conferência, festa.',
    palavras: palavras(
      ...['event', 'evento', 'conference', 'wedding', 'casamento', 'meetup', 'summit', 'festival', 'ticket'],
      ...['party', 'festa', 'buffet'],
    ),
  },
  {
    id: 'tech',
    nome: 'Tech & Agência',
    resumo: 'Agência, estúdio, software house, SaaS.',
    palavras: palavras(
      ...['agency', 'ag[êe]ncia', 'studio', 'est[úu]dio', 'software', 'saas', 'startup', 'digital'],
      ...['marketing', 'creative', 'tech', 'app landing'],
    ),
  },
  {
    id: 'portfolio',
    nome: 'Portfólio',
    resumo: 'Mostrar trabalho: designer, dev, fotógrafo.',
    palavras: palavras(
      ...['portf[óo]lio', 'showcase', 'personal site', 'personal website', 'resume', 'cv', 'curriculum'],
    ),
  },
  {
    id: 'blog',
    nome: 'Blog',
    resumo: 'Publicar texto com frequência.',
    palavras: palavras('blog', 'magazine', 'news', 'newspaper', 'journal', 'writing', 'article'),
  },
  {
    id: 'lancamento',
    nome: 'Lançamento',
    resumo: 'Uma página só, para converter: produto, app, evento.',
    palavras: palavras('landing', 'one[- ]page', 'coming soon', 'waitlist', 'product launch'),
  },
  {
    id: 'documentacao',
    nome: 'Documentação',
    resumo: 'Manual, base de conhecimento, referência.',
    palavras: palavras(
      ...['docs?', 'documentation', 'knowledge ?base', 'wiki', 'handbook', 'manual', 'guide'],
    ),
  },
  {
    id: 'empresa',
    nome: 'Empresa',
    resumo: 'Institucional genérico, quando não é de um nicho específico.',
    palavras: palavras('business', 'corporate', 'company', 'institucional', 'multi-?purpose'),
  },
]

/**
 * Answered when no row knows a word of the text, as with "Cactus html-template" or an empty text.
 * No row of `NICHOS` has this id, so looking it up there finds nothing, and a new row mustn't take
 * it. The `outro` that `motorDe` answers is a value of another field and has nothing to do with
 * this one.
 */
export const OUTRO_NICHO = 'outro'

/** The trade of a template, by everything that it says of itself. */
export const nichoDe = (texto: string): string =>
  NICHOS.find(({ palavras }) => palavras.test(texto))?.id ?? OUTRO_NICHO

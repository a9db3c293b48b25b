// Twelve skills from Anthropic's own repository, chosen for people who build sites for clients. They are there before the
// registry has ever been downloaded.
import type { SkillIndexada } from './indexar'

/**
 * Both the licence a skill carries and the test for livre: a row with any other text here gets
 * livre false.
 */
const LIVRE = 'Apache-2.0'
const SO_LER = 'source-available'

/**
 * The four texts of a row are read by position: name, category, licence, description. The name is
 * also the folder in the repository, so changing it changes the path.
 */
const ANTHROPIC = [
  ['docx', 'documento', SO_LER, 'Cria, lê e edita documentos do Word, com formatação preservada.'],
  ['pdf', 'documento', SO_LER, 'Lê, preenche formulário e monta PDF a partir de conteúdo.'],
  ['xlsx', 'documento', SO_LER, 'Planilha do Excel: fórmula, aba, formatação e leitura de dados.'],
  ['pptx', 'documento', SO_LER, 'Apresentação do PowerPoint, do zero ou editando a existente.'],
  ['canvas-design', 'design', LIVRE, 'Arte visual em PNG e PDF, com método de composição e tipografia.'],
  ['algorithmic-art', 'design', LIVRE, 'Arte generativa em p5.js, com semente e parâmetros ajustáveis.'],
  ['brand-guidelines', 'design', LIVRE, 'Aplica um manual de marca — cor e tipografia — em tudo que sai.'],
  [
    'webapp-testing',
    'construir',
    LIVRE,
    'Testa a aplicação no navegador com Playwright: clique, rota, erro.',
  ],
  ['mcp-builder', 'construir', LIVRE, 'Guia para escrever um servidor MCP de qualidade, do zero.'],
  ['skill-creator', 'construir', LIVRE, 'Cria, melhora e mede uma skill nova.'],
  ['slack-gif-creator', 'design', LIVRE, 'GIF animado no tamanho e peso que o Slack aceita.'],
  ['internal-comms', 'escrever', LIVRE, 'Escreve comunicado interno com estrutura e tom consistentes.'],
] as const

/**
 * The row 'pdf' becomes caminho 'skills/pdf', tags ['documento'] and livre false. The category is
 * the only tag, and with the name it is all that verbeteDeSkill has to go by. Stars are a fixed 0,
 * not a count.
 */
export const SKILLS_CURADAS: readonly SkillIndexada[] = ANTHROPIC.map(
  ([nome, categoria, licenca, descricao]) => ({
    nome,
    descricao,
    repo: 'anthropics/skills',
    caminho: `skills/${nome}`,
    ramo: 'main',
    categoria,
    tags: [categoria],
    estrelas: 0,
    autor: 'Anthropic',
    licenca,
    livre: licenca === LIVRE,
  }),
)

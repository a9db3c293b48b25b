import type { Atendentes } from '../../shared/contrato'
import { LICENCAS } from '../../shared/licencas'
import type { Mudanca } from '../../shared/mudancas'
import type { ItemBaixado } from '../../shared/registros/biblioteca'
import { type Resultado, recusa } from '../../shared/registros/resultado'
import { exigeCredencial } from '../aplicativo/conta/credencial'
import { baixar, baixarPeca, listar, remover } from '../catalogos/biblioteca/baixados'
import { kitParaPrompt } from '../catalogos/biblioteca/kitParaPrompt'
import { kits, salvos } from '../catalogos/biblioteca/kitsEBlocos'
import { findEntry, prateleirasDeConexoes } from '../claude/conexoes/catalogo'
import { PRATELEIRAS_DE_SKILLS, SKILLS } from '../claude/skills/embutidas'
import { paginaEditavel } from '../site/preview/edicao'
import type { ProjectRecord } from '../site/projetos/projeto'
import type { HandlerDeps } from './deps'

/** The texts of all blocks, and what reads pages: nobody needs them before they open the library. */
const blocos = () => import('../catalogos/biblioteca/blocos')
const insercao = () => import('../catalogos/biblioteca/inserir')

async function existe(id: string, familia: ItemBaixado['familia']): Promise<boolean> {
  switch (familia) {
    case 'conexao':
      return findEntry(id) !== null
    case 'skill':
      return SKILLS.some(skill => skill.id === id)
    case 'asset':
    case 'mockup':
      return (await blocos()).ehEmbutida(id)
    // Templates of sites come with their files, by a request of their own.
    case 'modelo':
      return false
  }
}

export const biblioteca = ({ sites, secrets }: HandlerDeps) => {
  async function inserir<T extends Resultado>(
    projectId: string,
    feito: Mudanca,
    nome: string,
    por: (site: ProjectRecord) => Promise<T>,
  ): Promise<T> {
    const { nomear } = await import('../site/editor/rotulos')
    return sites.editar(projectId, nomear(feito, nome), por)
  }

  return {
    BIBLIOTECA_PRATELEIRAS: async () => ({
      assets: (await blocos()).SECOES_ASSETS,
      mockups: [],
      templates: [],
      conexoes: prateleirasDeConexoes(),
      skills: PRATELEIRAS_DE_SKILLS,
    }),

    BIBLIOTECA_BAIXADOS: () => listar(),
    BIBLIOTECA_BAIXAR: async ({ id, familia }) => {
      await exigeCredencial(secrets)
      if (!(await existe(id, familia))) return recusa('item desconhecido')
      return { ok: true, itens: await baixar(id, familia) }
    },
    BIBLIOTECA_BAIXAR_PECA: async ({ id, ...peca }) => {
      await exigeCredencial(secrets)
      return { ok: true, itens: await baixarPeca(id, peca) }
    },
    BIBLIOTECA_REMOVER_BAIXADO: async ({ id }) => ({ ok: true, itens: await remover(id) }),

    BIBLIOTECA_ASSETS: async ({ termo }) => {
      const [{ buscarAssets, secaoDo }, { comDesenhos }] = await Promise.all([
        blocos(),
        import('../catalogos/biblioteca/desenhos'),
      ])
      return buscarAssets(termo).map(bloco => {
        const { nome: licenca, nota: licencaNota, livreParaCliente } = LICENCAS[bloco.licenca]
        const secao = secaoDo(bloco.id)!.id
        const markup = comDesenhos(bloco.markup)
        return { ...bloco, markup, secao, licenca, licencaNota, livreParaCliente }
      })
    },
    BIBLIOTECA_INSERIR_ASSET: async ({ projectId, id }) => {
      const bloco = (await blocos()).acharAsset(id)
      if (!bloco) return recusa('asset desconhecido')
      const { inserirEmbutido } = await insercao()
      return inserir(projectId, 'peça inserida', bloco.nome, site => inserirEmbutido(site, bloco))
    },
    BIBLIOTECA_INSERIR_PECA: async ({ projectId, id, markup }) => {
      const peca = (await listar()).find(item => item.id === id)?.peca
      if (!peca) return recusa('esta peça não está mais na sua biblioteca')
      const { inserirPeca } = await import('../catalogos/pecas/inserir')
      return inserir(projectId, 'peça inserida', peca.nome, site =>
        inserirPeca(site, { id, css: peca.css }, markup),
      )
    },

    BIBLIOTECA_KITS: () => kits.listar(),
    BIBLIOTECA_SALVAR_KIT: async kit => void (await kits.salvar(kit)),
    BIBLIOTECA_REMOVER_KIT: async ({ id }) => void (await kits.remover(id)),
    BIBLIOTECA_APLICAR_KIT: async ({ id }) => {
      const kit = (await kits.listar()).find(kit => kit.id === id)
      return { prompt: kit ? kitParaPrompt(kit) : '' }
    },

    BIBLIOTECA_BLOCOS: () => salvos.listar(),
    BIBLIOTECA_SALVAR_BLOCO: ({ projectId, nome, indice }) =>
      sites.naVez(projectId, async site => {
        const editavel = await paginaEditavel(site)
        if (!editavel.ok) return recusa('seção não encontrada')
        const { salvarSecao } = await import('../catalogos/biblioteca/salvarSecao')
        return salvarSecao(site, editavel.pagina, indice, nome)
      }),
    BIBLIOTECA_REMOVER_BLOCO: async ({ id }) => {
      await salvos.remover(id)
      const { limparArquivos } = await import('../catalogos/biblioteca/arquivosDaSecao')
      await limparArquivos(id)
    },
    BIBLIOTECA_INSERIR_BLOCO: async ({ projectId, id }) => {
      const bloco = (await salvos.listar()).find(bloco => bloco.id === id)
      if (!bloco) return recusa('bloco não encontrado')
      const [{ inserirSalvo }, { pedidoPara }] = await Promise.all([
        insercao(),
        import('../catalogos/biblioteca/secaoSalva'),
      ])
      const posto = await inserir(projectId, 'bloco inserido', bloco.nome, site => inserirSalvo(site, bloco))
      return posto.ok ? { ok: true, prompt: pedidoPara(bloco.nome, posto.faltam) } : posto
    },

    BIBLIOTECA_REFERENCIA: async ({ projectId, nome, dataUrl }) => {
      const { salvarReferencia } = await import('../catalogos/biblioteca/referencia')
      return sites.mudar(projectId, ({ realRoot }) => salvarReferencia(realRoot, nome, dataUrl))
    },
  } satisfies Partial<Atendentes>
}

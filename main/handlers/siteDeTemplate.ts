// Makes a site of a downloaded template, with a note on whose work it began with.
import { constants } from 'node:fs'
import { appendFile, copyFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Envio, Resposta } from '../../shared/contrato'
import { recusa } from '../../shared/registros/resultado'
import type { TemplateDeSite } from '../../shared/registros/templates'
import { exigeCredencial } from '../aplicativo/conta/credencial'
import { pastaDoTemplateBaixado } from '../catalogos/templates/baixar'
import { gravarCreditos } from '../catalogos/templates/creditos'
import { acharLicenca } from '../catalogos/templates/licencas'
import { copiarArvore, motivoDaCopia } from '../site/projetos/copia'
import type { Extras } from '../site/projetos/listaDeSites'
import { lerPacote } from '../site/projetos/pacote'
import { nascerProjeto, pastaNovaEmProjetos, pastaSoDoSite } from '../site/scaffold/nascimento'
import { examinar } from '../site/servidor/exame'
import type { HandlerDeps } from './deps'
import { ondeCriar } from './seletor'

type Pedido = Envio<'MERCADO_NOVO_PROJETO_DE_MODELO'>

const NOSSOS = ['.claude', '.mivo', 'CLAUDE.md', 'CREDITOS.md']

/** Keeps Mivo's own texts out of the built site: Eleventy makes a page of each, unless it is told not to. */
async function pouparNossos(destino: string): Promise<void> {
  const { dependencies, devDependencies } = await lerPacote(destino)
  if (!Object.hasOwn({ ...dependencies, ...devDependencies }, '@11ty/eleventy')) return
  await appendFile(join(destino, '.eleventyignore'), `\n${NOSSOS.join('\n')}\n`)
}

/**
 * Copies the template into the folder, and answers what the application has to know of the site; null when
 * there was nothing to copy.
 */
async function encher(
  destino: string,
  baixado: string,
  template: TemplateDeSite | null,
): Promise<Extras | null> {
  const { motor, raiz, entrada } = await examinar(baixado)
  const { arquivos } = await copiarArvore(raiz, destino)
  if (!arquivos) return null
  // When the pages lie in a folder of their own, the licence beside that folder hasn't been copied yet.
  const licenca = await acharLicenca(baixado)
  if (licenca)
    await copyFile(join(baixado, licenca), join(destino, licenca), constants.COPYFILE_EXCL).catch(() => {})
  await pouparNossos(destino)
  if (template) await gravarCreditos(destino, { ...template, quando: new Date().toISOString() })
  const autor = template && { autor: template.autor }
  return motor === 'estatico'
    ? { tipo: 'estatico', ...autor, ...(entrada !== 'index.html' && { entrada }) }
    : { tipo: 'vite', ...autor }
}

/** The folder for the new site, or null when the person chose none. */
async function acharLugar(
  { manifest, mainWindow }: HandlerDeps,
  { nome, onde }: Pedido,
): Promise<string | null> {
  if (onde === 'nova') return pastaNovaEmProjetos(manifest, nome)
  const escolhida = await ondeCriar(mainWindow(), nome)
  return escolhida && pastaSoDoSite(escolhida, nome)
}

export async function siteDeTemplate(
  deps: HandlerDeps,
  pedido: Pedido,
  acharTemplate: (id: string) => Promise<TemplateDeSite | null>,
): Promise<Resposta<'MERCADO_NOVO_PROJETO_DE_MODELO'>> {
  const { manifest, secrets, git, mainWindow } = deps
  const { id, nome } = pedido
  await exigeCredencial(secrets)
  if (!mainWindow()) return recusa('sem janela')
  const baixado = await pastaDoTemplateBaixado(id)
  if (!baixado) return recusa('baixe o modelo antes')
  const destino = await acharLugar(deps, pedido)
  if (!destino) return recusa('cancelado')
  try {
    const extras = await encher(destino, baixado, await acharTemplate(id))
    if (!extras) return recusa('o modelo baixado está vazio')
    const site = await nascerProjeto({ manifest, git: await git() }, destino, nome, extras, true)
    return { ok: true, projeto: await manifest.toSummary(site) }
  } catch (erro) {
    const motivo = motivoDaCopia(erro)
    if (!motivo) throw erro
    return recusa(motivo)
  }
}

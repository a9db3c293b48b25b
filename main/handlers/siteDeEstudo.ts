// A study becomes a site of its own, in a folder that the person chooses.
import { rmdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { Envio, Resposta } from '../../shared/contrato'
import { recusa } from '../../shared/registros/resultado'
import { initRepo } from '../base/git/checkpoints'
import { aplicar } from '../claude/estudio/aplicar'
import { lerParaUsar } from '../claude/estudio/estudos'
import { copiarParaTrabalho } from '../site/projetos/copia'
import { pastaSoDoSite } from '../site/scaffold/nascimento'
import { instalarAgentes } from '../site/scaffold/subagentes'
import type { HandlerDeps } from './deps'
import { ondeCriar } from './seletor'

/**
 * The study, the window and the choice of folder are settled before pastaSoDoSite, so a refusal at
 * those steps leaves nothing on disk. The site is registered before the study is written, since
 * its realRoot is known only then.
 */
export async function siteDeEstudo(
  { manifest, sites, git, mainWindow }: HandlerDeps,
  { projectId, id, nome = '' }: Envio<'ESTUDIO_VIRAR_SITE'>,
): Promise<Resposta<'ESTUDIO_VIRAR_SITE'>> {
  const deOrigem = manifest.resolve(projectId)
  // Studies are found from the folder that holds the site's root, hence dirname.
  const estudo = await sites.olhar(projectId, ({ realRoot }) => lerParaUsar(dirname(realRoot), id))
  if (!estudo.ok) return estudo
  if (!mainWindow()) return recusa('janela indisponível')
  // A name of spaces counts as none: from "Loja" the site becomes "Loja — estudo".
  const name = nome.trim() || `${deOrigem.name} — estudo`
  const escolhida = await ondeCriar(mainWindow(), name)
  if (!escolhida) return recusa('cancelado')
  const origemRoot = await pastaSoDoSite(escolhida, name)
  const registrado = manifest.registrarComCopia({
    origemRoot,
    name,
    copiar: copiarParaTrabalho,
    extras: { tipo: 'estatico' },
  })
  // rmdir removes only an empty folder, and the person's own folder is never tried. Its failure is
  // swallowed so that the first error is the one thrown.
  const site = await registrado.catch(async erro => {
    // Nothing came of the folder that was made for it.
    if (origemRoot !== escolhida) await rmdir(origemRoot).catch(() => {})
    throw erro
  })
  const posta = await aplicar(site.realRoot, estudo.html, 'index.html')
  if (!posta.ok) return posta
  const gitLocal = await git()
  if (gitLocal) await initRepo(gitLocal, site.realRoot)
  await instalarAgentes(site.realRoot)
  return { ok: true, projeto: await manifest.toSummary(site) }
}

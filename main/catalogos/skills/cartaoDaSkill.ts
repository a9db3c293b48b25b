import type { SkillDoCatalogo } from '../../../shared/registros/skills'
import { ENDERECOS } from '../../base/rede/enderecos'
import { monograma } from '../comum/monograma'
import { verbeteDeSkill } from './assuntosExplicados'
import { chaveDe, type SkillIndexada } from './indexar'
import { donoDoRepo, faixaDeEstrelas } from './procurar'

/** The logo is the avatar of the repository's owner. */
const urlDaLogo = ({ repo }: SkillIndexada) => `${ENDERECOS.githubAvatares}/${donoDoRepo(repo)}`

/** A skill as the page shows it. */
export const cartaoDaSkill = (skill: SkillIndexada): SkillDoCatalogo => ({
  id: chaveDe(skill),
  ...skill,
  dono: donoDoRepo(skill.repo),
  faixa: faixaDeEstrelas(skill.estrelas),
  logoUrl: urlDaLogo(skill),
  monograma: monograma(skill.nome),
  verbete: verbeteDeSkill(skill.nome, skill.tags),
})

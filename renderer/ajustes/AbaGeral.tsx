/*
 * Draws the general settings: the standing instructions for Claude, the theme and the zoom.
 * Instructions and zoom come in through `ajustes` and go out through `mudarAjustes`, while the
 * theme is read and changed through the theme module. No draft is held here, so what is shown
 * follows those two sources.
 */
import { ZOOM_PADRAO } from '../../shared/ajustes'
import type { Ajustes, ThemePreference } from '../../shared/registros/aplicacao'
import { mudarTema, useTema } from '../tema'
import { mudarAjustes } from './ajustes'
import { Escolha, type Opcao, Secao, TextoLongo } from './linhas'

const TEMAS: readonly Opcao<ThemePreference>[] = [
  { valor: 'system', nome: 'seguir o sistema' },
  { valor: 'dark', nome: 'escuro' },
  { valor: 'light', nome: 'claro' },
]

/**
 * A saved zoom of 115 gets a place between 110 and 125, while a saved 110 adds nothing, as the Set
 * drops it. The numeric sort is needed because the default one compares as text and would put 110
 * before 80.
 */
const ZOOMS = [80, 90, ZOOM_PADRAO, 110, 125, 150]

export function AbaGeral({ ajustes }: { ajustes: Ajustes }) {
  const { preference } = useTema()
  // The keyboard reaches values between the offered ones.
  const zooms = [...new Set([...ZOOMS, ajustes.zoom])].sort((a, b) => a - b)
  return (
    <>
      <Secao titulo="O Claude" nota="o que ele lê antes de responder, em toda conversa e em todo site.">
        <TextoLongo
          titulo="instruções permanentes para o Claude"
          nota="…"
          valor={ajustes.instrucoesPermanentes}
          max={4000}
          linhas={6}
          rodape="…"
          onGravar={texto => mudarAjustes({ instrucoesPermanentes: texto }, 'salvas')}
        />
      </Secao>
      <Secao titulo="A tela" nota="como o Mivo se mostra nesta máquina.">
        <Escolha
          titulo="tema"
          nota="o Mivo já sabia seguir o tema do sistema; o botão do rodapé só alcançava dois dos três."
          opcoes={TEMAS}
          valor={preference}
          onEscolher={mudarTema}
        />
        <Escolha
          titulo="zoom da interface"
          nota="atalho: Ctrl + e Ctrl −. Ctrl 0 volta para 100%."
          opcoes={zooms.map(valor => ({ valor, nome: `${valor}%` }))}
          valor={ajustes.zoom}
          onEscolher={zoom => mudarAjustes({ zoom })}
        />
      </Secao>
    </>
  )
}

/*
 * Keeps the theme preference in a file and imposes it on Electron. A preference goes into memory
 * first and is applied from there. Until `load` has run, it is 'dark' and nothing has been
 * applied.
 */
import { nativeTheme } from 'electron'
import type { ResolvedTheme, ThemePreference } from '../../../shared/registros/aplicacao'
import { Arquivo, json } from '../../base/disco/disco'
import { Lembrado } from '../../base/disco/lembrado'

/** The main window's background until the page has painted. */
export const BG_WELL: Record<ResolvedTheme, string> = { dark: '#212120', light: '#f0eee6' }

const PREFERENCIAS: readonly unknown[] = ['system', 'light', 'dark'] satisfies ThemePreference[]

interface Prefs {
  theme: ThemePreference
}

/**
 * `Object` turns null into an empty object, so a missing or unknown theme ends as 'dark' instead
 * of throwing.
 */
function limparPrefs(lido: unknown): Prefs {
  const { theme } = Object(lido)
  return { theme: PREFERENCIAS.includes(theme) ? theme : 'dark' }
}

export class ThemeController {
  private readonly prefs: Lembrado<Prefs>

  constructor(
    file: string,
    private readonly nativo: Pick<typeof nativeTheme, 'themeSource' | 'shouldUseDarkColors'> = nativeTheme,
  ) {
    const arquivo = new Arquivo(file, json(limparPrefs, { recuo: 0 }), { privado: true })
    this.prefs = new Lembrado(limparPrefs(null), arquivo)
  }

  get preference(): ThemePreference {
    return this.prefs.atual.theme
  }

  /**
   * Asks the system and not the store, because 'system' alone doesn't tell which colours are in
   * use.
   */
  get resolved(): ResolvedTheme {
    return this.nativo.shouldUseDarkColors ? 'dark' : 'light'
  }

  async load(): Promise<void> {
    await this.prefs.ler()
    this.aplicar()
  }

  async set(preference: ThemePreference): Promise<ResolvedTheme> {
    // The promise is awaited only after applying, so a failed write still rejects but leaves the
    // new theme in force.
    const guardada = this.prefs.mudar(prefs => ({ ...prefs, theme: preference }))
    this.aplicar()
    await guardada
    return this.resolved
  }

  private aplicar(): void {
    this.nativo.themeSource = this.preference
  }
}

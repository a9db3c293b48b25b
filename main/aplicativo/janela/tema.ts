import { nativeTheme } from 'electron'
import type { ResolvedTheme, ThemePreference } from '../../../shared/registros/aplicacao'
import { Arquivo, json } from '../../base/disco/disco'

/** The main window's background until the page has painted. */
export const BG_WELL: Record<ResolvedTheme, string> = { dark: '#212120', light: '#f0eee6' }

const PREFERENCIAS: readonly unknown[] = ['system', 'light', 'dark'] satisfies ThemePreference[]

interface Prefs {
  theme: ThemePreference
}

function limparPrefs(lido: unknown): Prefs {
  const { theme } = Object(lido)
  return { theme: PREFERENCIAS.includes(theme) ? theme : 'dark' }
}

export class ThemeController {
  private readonly arquivo: Arquivo<Prefs>
  private prefs = limparPrefs(null)

  constructor(
    file: string,
    private readonly nativo: Pick<typeof nativeTheme, 'themeSource' | 'shouldUseDarkColors'> = nativeTheme,
  ) {
    this.arquivo = new Arquivo(file, json(limparPrefs, { recuo: 0 }), { privado: true })
  }

  get preference(): ThemePreference {
    return this.prefs.theme
  }

  get resolved(): ResolvedTheme {
    return this.nativo.shouldUseDarkColors ? 'dark' : 'light'
  }

  async load(): Promise<void> {
    this.aplicar(await this.arquivo.ler())
  }

  async set(preference: ThemePreference): Promise<ResolvedTheme> {
    this.aplicar({ theme: preference })
    await this.arquivo.mudar(() => this.prefs)
    return this.resolved
  }

  private aplicar(prefs: Prefs): void {
    this.prefs = prefs
    this.nativo.themeSource = prefs.theme
  }
}

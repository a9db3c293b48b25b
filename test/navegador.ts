import { chromium } from 'playwright-core'
import { findChromium, variablesForChromium } from '../shell/chromium'

/** The browser that the application itself uses, without a window. */
export const abrirNavegador = () =>
  chromium.launch({ executablePath: findChromium(), env: variablesForChromium() })

import { chromium } from 'playwright-core'
import { findChromium } from '../shell/chromium'

/** The browser that the application itself uses, without a window. */
export const abrirNavegador = () => chromium.launch({ executablePath: findChromium() })

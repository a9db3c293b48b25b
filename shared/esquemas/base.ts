// What the payload schemas of several subjects share: limits, identifiers, and the rules for texts and paths.
import type { FeatureId } from '../features'
import { inteiro, logico, objeto, opcional, padrao, textoDe, um, umDestes } from '../leitores'
import { SEGREDO } from '../segredos'

export const MAX_REL_PATH_INPUT = 1_024
export const MAX_SECRET_LENGTH = 4_096
/** A site's logo, as a data URL. */
export const MAX_LOGO = 6_000_000

/** Takes the control characters out of a text; tabs and line breaks stay. */
export const stripControlChars = (texto: string) =>
  texto.replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f\u007f]/g, '')

// Which paths are absolute depends on the system of the main process, the only one to judge them. Where there is no
// process to ask, the stricter rules of Windows hold.
const { process } = globalThis as { process?: { platform?: string } }
const WINDOWS = (process?.platform ?? 'win32') === 'win32'

/** Whether a path starts from the folder it is joined to, and not from a root, a drive or a server. */
export const ehRelativo = (caminho: string, windows = WINDOWS) =>
  !(windows ? /^[/\\]/ : /^\//).test(caminho) && !/^[a-z]:/i.test(caminho) && !/^[/\\]{2}/.test(caminho)

export const ProjectIdSchema = padrao(/^[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}$/i)
export const RelPathSchema = textoDe(1, MAX_REL_PATH_INPUT, caminho => ehRelativo(caminho))

export const ThemePreferenceSchema = um('system', 'light', 'dark')
export const FeaturesSchema = objeto({
  estudio: opcional(logico),
  scrapper: opcional(logico),
} satisfies Record<FeatureId, unknown>)

/** The environment variable through which a connector gets a value. */
export const VARIAVEL = /^[A-Za-z_]\w{0,63}$/

/** `auth.refreshToken` and `device.id` are in use nowhere yet. */
export const SecretKeySchema = umDestes(
  um(SEGREDO.claude, SEGREDO.google, SEGREDO.sketchfab, 'auth.refreshToken', 'device.id'),
  padrao(/^mcp\.[a-z\d-]{1,40}\.[A-Za-z_]\w{0,63}$/),
  padrao(/^deploy\.[a-z\d-]{1,40}\.token$/),
)
export const SecretValueSchema = textoDe(1, MAX_SECRET_LENGTH)

export const ID_CURTO = /^[a-z\d][a-z\d-]{0,39}$/
export const ServerIdSchema = padrao(/^[a-z\d-]{1,40}$/)
export const SkillIdSchema = padrao(ID_CURTO)
export const TargetIdSchema = padrao(ID_CURTO)
export const BibIdSchema = padrao(ID_CURTO)

/** Where a new site's folder goes: under the projects folder, or where the person picks. */
export const OndeAPastaSchema = um('nova', 'escolher')

/** The time stamp that names a publication or a release: ISO 8601 with ":" and "." replaced by "-". */
export const CarimboSchema = padrao(/^[\dTZ-]{10,40}$/)

/** The id of a lead, a study, a tool or an approval card. */
export const id = textoDe(1, 200)

/** A rectangle in the window, in pixels. */
export const RetanguloSchema = objeto({
  x: inteiro(-10_000, 20_000),
  y: inteiro(-10_000, 20_000),
  width: inteiro(0, 20_000),
  height: inteiro(0, 20_000),
})

export const EmptySchema = objeto({})
export const ProjectRefSchema = objeto({ projectId: ProjectIdSchema })

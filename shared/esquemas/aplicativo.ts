// Theme, window layout, application settings, the application's folders and the secret store.
import {
  MAX_INSTRUCAO_CONTEXTO,
  MAX_INSTRUCOES,
  MAX_MODELO_PADRAO,
  NAVEGADORES,
  ZOOM_MAX,
  ZOOM_MIN,
} from '../ajustes'
import { inteiro, logico, objeto, opcional, textoDe, um } from '../leitores'
import { FeaturesSchema, SecretKeySchema, SecretValueSchema, ThemePreferenceSchema } from './base'

export const SetThemeSchema = objeto({ preference: ThemePreferenceSchema })

/** Looser than the range that the layout store keeps: a width from a larger window is clamped, not refused. */
export const LayoutSchema = objeto({ chatW: inteiro(200, 3_000) })

/** Any part of the settings; what is absent stays as it is. */
export const AjustesSchema = objeto({
  memoriaCompartilhada: opcional(logico),
  instrucaoContexto: opcional(textoDe(0, MAX_INSTRUCAO_CONTEXTO)),
  features: opcional(FeaturesSchema),
  instrucoesPermanentes: opcional(textoDe(0, MAX_INSTRUCOES)),
  avisarFimDoTurno: opcional(logico),
  abrirComOSistema: opcional(logico),
  zoom: opcional(inteiro(ZOOM_MIN, ZOOM_MAX)),
  modeloPadrao: opcional(textoDe(0, MAX_MODELO_PADRAO)),
  navegador: opcional(um(...NAVEGADORES)),
  mostrarCusto: opcional(logico),
  sessaoAberta: opcional(logico),
})

/** With `semInterromper`, an update isn't installed while an agent works. */
export const InstalarSchema = objeto({ semInterromper: opcional(logico) })

export const PastaDoAppSchema = objeto({ qual: um('dados', 'projetos', 'uso', 'logs') })

export const SetSecretSchema = objeto({ key: SecretKeySchema, value: SecretValueSchema })
export const ClearSecretSchema = objeto({ key: SecretKeySchema })

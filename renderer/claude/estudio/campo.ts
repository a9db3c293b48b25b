import { porSite } from '../../base/observavel'

/** What the person wants drawn for a site. It stays when the Studio closes. */
export const pedidoDe = porSite('')

/** The id of the field in which they write it. */
export const CAMPO = 'pedido-do-estudio'

export const focarCampo = () => document.getElementById(CAMPO)?.focus()

// The Scrapper: searching leads on the map, reading their sites, writing to them and sending the messages.
import { inteiro, lista, logico, numero, objeto, opcional, textoDe, um } from '../leitores'
import { MAX_CAMPANHA, MAX_MENSAGEM, MOLDE } from '../limites'
import { id, RetanguloSchema, stripControlChars } from './base'

const lat = numero(-90, 90)
const lng = numero(-180, 180)

/** A point of the map and how far around it to search. */
export const PinSchema = objeto({ lat, lng, raioKm: numero(0.5, 50), rotulo: textoDe(0, 120) })
/** What Claude may find out about a lead. */
export const CampoDeIaSchema = um('instagram', 'email', 'facebook', 'responsavel', 'resumo')
/** What a lead must have to be kept. */
export const RequisitoSchema = um('telefone', 'site', 'instagram', 'email', 'facebook', 'responsavel')

const fonte = um('api', 'local')
const alvo = inteiro(10, 200)
const campos = lista(CampoDeIaSchema, 0, 5)

/**
 * A lead needs any one of the contacts in `exige`, and all of those in `obriga`. Without a `palco`, the map's
 * page stays hidden while it is read.
 */
export const ScrapperBuscaSchema = objeto({
  fonte,
  nichos: lista(textoDe(1, 80), 1, 20),
  pins: lista(PinSchema, 1, 10),
  alvo,
  exige: lista(um('telefone', 'site'), 0, 2),
  obriga: lista(RequisitoSchema, 0, 6),
  campos,
  palco: opcional(RetanguloSchema),
})
/**
 * An estimate is asked for while the form is filled in: there may be no area yet, and of the niches it takes
 * only how many there are.
 */
export const ScrapperEstimarSchema = objeto({
  fonte,
  pins: lista(PinSchema, 0, 10),
  nichos: inteiro(0, 20),
  alvo,
  campos,
})
export const ScrapperNichosSchema = objeto({})
export const ScrapperLugarSchema = objeto({ lat, lng })
export const ScrapperChaveSchema = objeto({ chave: textoDe(10, 200) })

// One lead
export const ScrapperAbrirSchema = objeto({
  id,
  alvo: um('site', 'whatsapp', 'mapa'),
  texto: opcional(textoDe(0, MAX_MENSAGEM, t => t === stripControlChars(t))),
})
export const ScrapperHeroSchema = objeto({ id, celular: opcional(logico) })
export const ScrapperScanSchema = objeto({ id, refazer: opcional(logico) })
export const ScrapperProjetoSchema = objeto({ id })

// Many leads
/** They come in parts, each with the key of the rest. */
export const ScrapperLeadsSchema = objeto({ resto: opcional(id) })
export const ScrapperScanLoteSchema = objeto({ ids: lista(id, 1, 500) })
export const ScrapperApagarSchema = objeto({ ids: lista(id, 1, 5_000) })

// Messages
const canal = um('whatsapp', 'email', 'instagram')
export const ScrapperAbordagemSchema = objeto({ id, canal })
export const ScrapperAbordagemGuardarSchema = objeto({ id, canal, texto: textoDe(0, MAX_MENSAGEM) })
export const ScrapperAbordagemLoteSchema = objeto({ ids: lista(id, 1, MAX_CAMPANHA), canal })
export const ScrapperMoldeSchema = objeto({
  nome: textoDe(0, MOLDE.nome),
  variacoes: lista(
    objeto({ id: textoDe(1, 64), texto: textoDe(0, MOLDE.texto), ativa: logico }),
    0,
    MOLDE.variacoes,
  ),
})
export const ScrapperZapAbrirSchema = objeto({ bounds: RetanguloSchema })
export const ScrapperZapUmSchema = objeto({ id })
/** The pause between two messages, in seconds; the campaign never goes below its own floor. */
export const ScrapperZapIniciarSchema = objeto({
  ids: lista(id, 1, MAX_CAMPANHA),
  intervaloMin: opcional(inteiro(0, 3_600)),
  intervaloMax: opcional(inteiro(0, 3_600)),
})

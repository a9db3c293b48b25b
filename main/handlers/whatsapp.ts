/*
 * Connects the page's requests to two things that live elsewhere: the WhatsApp view and the
 * campaign engine. The engine is built at the first request that needs it and then shared. It gets
 * functions rather than values for the view, the window and the setting, since these can change
 * while a campaign runs.
 */
import type { Atendentes } from '../../shared/contrato'
import { recusa } from '../../shared/registros/resultado'
import { atual } from '../aplicativo/ajustes/ajustes'
import { notificar } from '../aplicativo/janela/notificar'
import { enviar } from '../base/eventos'
import { acharLead, acharLeads } from '../scrapper/leads/leads'
import type { HandlerDeps } from './deps'

/** The person's own WhatsApp over the Scrapper's screen, and the campaigns that write to leads through it. */
export const whatsapp = ({ mainWindow }: HandlerDeps) => {
  const daPagina = () => import('../scrapper/campanha/whatsapp')
  const criarMotor = async () => {
    const [{ criarMotor }, { guardada }, { estaCorrigindo }, pagina] = await Promise.all([
      import('../scrapper/campanha/motor'),
      import('../scrapper/campanha/arquivo'),
      import('../scrapper/mensagem/correcao'),
      daPagina(),
    ])
    return criarMotor({
      guardada: guardada(),
      // Looked up at each call: the view may have been closed since the last one, and the engine
      // then gets null instead of a view it can't use.
      whatsapp: () => {
        const vista = pagina.whatsapp()
        return vista?.aberta() ? vista : null
      },
      acharLeads,
      estaCorrigindo,
      avisar: resumo => enviar(mainWindow(), 'SCRAPPER_ZAP_PROGRESSO', resumo),
      aoParar: motivo => notificar(mainWindow, 'a campanha parou', motivo),
      ligado: () => atual().features.scrapper,
    })
  }
  let motor: ReturnType<typeof criarMotor> | undefined
  // Keeps the promise, not the finished engine, so that two requests arriving during the imports
  // share one engine and can't run two campaigns.
  const oMotor = () => (motor ??= criarMotor())

  return {
    SCRAPPER_ZAP_ESTADO: async () => {
      const aberto = (await daPagina()).whatsapp()
      // The campaign is read after this, as it may go on while the page takes its time to answer.
      const conectado = await aberto?.conectado()
      // `conectado` has three outcomes: true is connected, false needs the QR code, and undefined,
      // as when there is no view, sets neither flag.
      const campanha = await (await oMotor()).estado()
      return {
        conectado: conectado === true,
        pedeQr: conectado === false,
        visivel: aberto?.visivel() ?? false,
        campanha,
      }
    },
    SCRAPPER_ZAP_ABRIR: async ({ bounds }) => {
      if (!mainWindow()) return recusa('a janela do app não está pronta')
      // Only this request goes through `ensureWhatsapp`; the others make do with the view there
      // is, or with none.
      await (await daPagina()).ensureWhatsapp().mostrar(bounds)
      return { ok: true }
    },
    SCRAPPER_ZAP_FECHAR: async () => {
      ;(await daPagina()).whatsapp()?.esconder()
      return { ok: true }
    },
    SCRAPPER_ZAP_SAIR: async () => {
      // The campaign stops before the account is disconnected, or it would go on trying to write
      // through a session that is gone.
      const daCampanha = await oMotor()
      // Only a campaign that runs is stopped: how an earlier one has ended stays as it is.
      if ((await daCampanha.estado())?.situacao === 'rodando') await daCampanha.parar()
      await (await daPagina()).whatsapp()?.desconectar()
      return { ok: true }
    },
    SCRAPPER_ZAP_ENVIAR_UM: async ({ id }) => {
      // The page sends only an id, and the lead may have been deleted since it was shown.
      const lead = await acharLead(id)
      return lead ? (await oMotor()).enviarUm(lead) : recusa('este lead não existe mais')
    },
    SCRAPPER_ZAP_INICIAR: async ({ ids, intervaloMin, intervaloMax }) => {
      const { lerMolde } = await import('../scrapper/mensagem/molde')
      // Both ends are needed, else neither counts and the engine gets no interval. Values of 30
      // and 90 become 30,000 and 90,000.
      const intervalo =
        intervaloMin === undefined || intervaloMax === undefined
          ? undefined
          : { min: intervaloMin * 1_000, max: intervaloMax * 1_000 }
      return (await oMotor()).iniciar(ids, await lerMolde(), intervalo)
    },
    SCRAPPER_ZAP_PARAR: async () => (await oMotor()).parar(),
    SCRAPPER_ZAP_DEVOLVER: async ({ id }) => {
      const lead = await acharLead(id)
      return lead ? (await oMotor()).devolver(lead) : recusa('este lead não existe mais')
    },
  } satisfies Partial<Atendentes>
}

import type { Atendentes } from '../../shared/contrato'
import { recusa } from '../../shared/registros/resultado'
import { atual } from '../aplicativo/ajustes/ajustes'
import { notificar } from '../aplicativo/janela/notificar'
import { enviar } from '../base/eventos'
import { acharLead, acharLeads } from '../scrapper/leads/leads'
import type { HandlerDeps } from './deps'

/** The person's own WhatsApp over the Scrapper's screen, and the campaigns that write to leads through it. */
export const zap = ({ mainWindow }: HandlerDeps) => {
  const vista = () => import('../scrapper/campanha/whatsapp')
  const criarMotor = async () => {
    const [{ criarMotor }, { guardada }, { zapAberto }] = await Promise.all([
      import('../scrapper/campanha/motor'),
      import('../scrapper/campanha/arquivo'),
      vista(),
    ])
    return criarMotor({
      guardada: guardada(),
      zap: () => {
        const zap = zapAberto()
        return zap?.aberta() ? zap : null
      },
      acharLeads,
      avisar: resumo => enviar(mainWindow(), 'SCRAPPER_ZAP_PROGRESSO', resumo),
      aoParar: motivo => notificar(mainWindow, 'a campanha parou', motivo),
      ligado: () => atual().features.scrapper,
    })
  }
  let motor: ReturnType<typeof criarMotor> | undefined
  const oMotor = () => (motor ??= criarMotor())

  return {
    SCRAPPER_ZAP_ESTADO: async () => {
      const aberto = (await vista()).zapAberto()
      // The page may take its time, and by then the campaign has gone on.
      const conectado = await aberto?.conectado()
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
      await (await vista()).ensureZap().mostrar(bounds)
      return { ok: true }
    },
    SCRAPPER_ZAP_FECHAR: async () => {
      ;(await vista()).zapAberto()?.esconder()
      return { ok: true }
    },
    SCRAPPER_ZAP_SAIR: async () => {
      const daCampanha = await oMotor()
      // How an earlier one ended stays as it is told.
      if ((await daCampanha.estado())?.situacao === 'rodando') await daCampanha.parar()
      await (await vista()).zapAberto()?.desconectar()
      return { ok: true }
    },
    SCRAPPER_ZAP_ENVIAR_UM: async ({ id }) => {
      const lead = await acharLead(id)
      return lead ? (await oMotor()).enviarUm(lead) : recusa('este lead não existe mais')
    },
    SCRAPPER_ZAP_INICIAR: async ({ ids, intervaloMin, intervaloMax }) => {
      const { lerMolde } = await import('../scrapper/mensagem/molde')
      const intervalo =
        intervaloMin === undefined || intervaloMax === undefined
          ? undefined
          : { min: intervaloMin * 1_000, max: intervaloMax * 1_000 }
      return (await oMotor()).iniciar(ids, await lerMolde(), intervalo)
    },
    SCRAPPER_ZAP_PARAR: async () => (await oMotor()).parar(),
  } satisfies Partial<Atendentes>
}

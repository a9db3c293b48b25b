import { terminarGravacoes } from '../../main/base/disco/disco'
import * as hospedagem from '../../main/site/hospedagem/hospedagem'

const ateOFim =
  <A extends unknown[], T>(enviar: (...args: A) => Promise<T>) =>
  async (...args: A): Promise<T> => {
    const envio = await enviar(...args)
    await terminarGravacoes()
    return envio
  }

/** As the application does, and then until nothing is left to tidy up at the host. */
export const enviarSite = ateOFim(hospedagem.enviarSite)
export const reenviarSite = ateOFim(hospedagem.reenviarSite)

/*
 * Keeps state on two levels. The view of a site is keyed by its id, so React builds it anew for
 * another site, while the observables and the credential status live here and are handed down to
 * it.
 */
import { useCallback, useEffect, useState } from 'react'
import { CHAT_PADRAO } from '../../shared/larguraDoChat'
import type { CredentialStatus } from '../../shared/registros/conta'
import type { ProjectSummary } from '../../shared/registros/sites'
import { Observavel } from '../observavel'
import { ESCOLHAS_INICIAIS } from '../preview/usePreview'
import { SiteAberto } from './SiteAberto'

type Props = {
  ativo: ProjectSummary
  onVoltar: () => void
  onConectado: () => void
}

/**
 * Called once per mounted workspace, so two never share these observables.
 */
const criarGuardados = () => ({
  escolhasDoPreview: new Observavel(ESCOLHAS_INICIAIS),
  saidaAberta: new Observavel(false),
  larguraDoChat: new Observavel(CHAT_PADRAO),
})

/** What stays as the person left it when another site opens. */
export type Guardados = ReturnType<typeof criarGuardados>

/** The screen of the open site: the conversation beside the running site. */
export function Workspace({ ativo, onVoltar, onConectado }: Props) {
  const [guardados] = useState(criarGuardados)
  const [cred, setCred] = useState<CredentialStatus | null>(null)
  // `void` matters: an effect may not return a promise. A failed reading keeps the earlier status.
  const lerCred = useCallback(() => void mivo.credentials.status().then(setCred, () => undefined), [])

  useEffect(lerCred, [lerCred])
  useEffect(() => {
    // Until this answers, or if it fails, the width stays `CHAT_PADRAO`.
    mivo.layout.get().then(
      layout => guardados.larguraDoChat.mudar(layout.chatW),
      () => undefined,
    )
  }, [guardados])

  // While `cred` is null, `semCredencial` is false: a status not yet read doesn't count as a
  // lacking credential.
  return (
    <SiteAberto
      key={ativo.id}
      site={ativo}
      guardados={guardados}
      semCredencial={cred?.modoAtivo === 'nenhum'}
      onConectado={() => {
        lerCred()
        onConectado()
      }}
      onVoltar={onVoltar}
    />
  )
}

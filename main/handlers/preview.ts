import type { Atendentes } from '../../shared/contrato'
import type { HandlerDeps } from './deps'

export const preview = ({ preview, ensurePreview }: HandlerDeps) =>
  ({
    PREVIEW_SET_BOUNDS: lugar => ensurePreview().setBounds(lugar),
    PREVIEW_HIDE: () => preview()?.hide(),
    PREVIEW_RELOAD: () => preview()?.reload(),
  }) satisfies Partial<Atendentes>

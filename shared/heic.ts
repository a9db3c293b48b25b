/** How iPhones and some other phones keep photographs. No browser shows them. */
export const ehHeic = (nome: string): boolean => /\.hei[cf]$/i.test(nome)

export const COMO_TER_JPEG =
  'fotos HEIC não abrem em navegadores. mande a foto para você mesmo por WhatsApp e envie a que chegar, ou escolha “Mais compatível” no iPhone, em Ajustes > Câmera > Formatos'

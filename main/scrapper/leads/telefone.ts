// Phone numbers of Brazilian businesses, however a map or a page writes them.
const digitosDe = (texto = '') => texto.replace(/\D/g, '')

/** The digits of a Brazilian number, without the country's code. */
function digitosNacionais(telefone?: string): string {
  const digitos = digitosDe(telefone)
  return digitos.length >= 12 && digitos.startsWith('55') ? digitos.slice(2) : digitos
}

/** The number as it is read in Brazil: "(11) 98765-4321". */
export function formatarTelefone(telefone?: string): string {
  const digitos = digitosNacionais(telefone)
  return digitos.replace(/^([1-9]\d)(\d{4,5})(\d{4})$/, '($1) $2-$3')
}

/** Whoever has a mobile number is taken to be on WhatsApp. */
export const ehCelular = (telefone?: string): boolean =>
  /^\d\d(9\d{8}|[6-9]\d{7})$/.test(digitosNacionais(telefone))

/** The number's digits with the country's code, as links to WhatsApp want it. Empty without a number. */
export function telefoneInternacional(telefone?: string): string {
  const digitos = digitosDe(telefone).replace(/^0+/, '')
  return digitos && digitos.length < 12 ? `55${digitos}` : digitos
}

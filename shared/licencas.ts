export interface Licenca {
  id: string
  nome: string
  /** What has this licence may be delivered to a client. */
  livreParaCliente: boolean
  nota: string
}

/** The licences of what can be put into a site. */
export const LICENCAS = {
  mit: {
    id: 'mit',
    nome: 'MIT',
    livreParaCliente: true,
    nota: 'uso comercial liberado. o aviso de autoria fica no código.',
  },
  cc0: { id: 'cc0', nome: 'CC0', livreParaCliente: true, nota: 'domínio público. sem obrigação nenhuma.' },
  propria: {
    id: 'propria',
    nome: 'do Mivo',
    livreParaCliente: true,
    nota: 'escrito para o Mivo. use à vontade nos sites que você entrega.',
  },
} satisfies Record<string, Licenca>

/** Stands for the licence of a repository that names none. */
export const SEM_LICENCA = 'não declarada'

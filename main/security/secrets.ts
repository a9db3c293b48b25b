// The person's credentials, encrypted as one block by the operating system. Where it can't, they live in memory and
// are gone when the application quits.
import { join } from 'node:path'
import { app, safeStorage } from 'electron'
import type { SecretMode, SecretStatus } from '../../shared/registros/aplicacao'
import { Arquivo, type Formato } from '../disco/disco'
import { secretValues } from './redact'

/** What the store needs of the desktop shell. */
export interface Sistema {
  app: Pick<typeof app, 'isReady'>
  safeStorage: Pick<
    typeof safeStorage,
    'isEncryptionAvailable' | 'getSelectedStorageBackend' | 'encryptString' | 'decryptString'
  >
  platform: string
}

const SISTEMA: Sistema = { app, safeStorage, platform: process.platform }

type Motivo = Extract<SecretMode, { mode: 'ephemeral' }>['why']

export function encryptionAvailability(sistema = SISTEMA): { ok: true } | { ok: false; why: Motivo } {
  if (!sistema.app.isReady()) return { ok: false, why: 'app-nao-pronto' }
  if (!sistema.safeStorage.isEncryptionAvailable()) return { ok: false, why: 'indisponivel' }
  if (sistema.platform === 'linux') {
    const backend = sistema.safeStorage.getSelectedStorageBackend()
    if (backend === 'basic_text' || backend === 'unknown')
      return { ok: false, why: `linux-backend:${backend}` }
  }
  return { ok: true }
}

/** The last characters tell the person which key it is; of a short value they would give too much away. */
export const hint = (valor: string) => (valor.length < 12 ? '••••' : `••••${valor.slice(-4)}`)

type Segredos = ReadonlyMap<string, string>

const cifrado = ({ safeStorage }: Sistema): Formato<Segredos> => ({
  ler: bytes => {
    if (!bytes) return new Map()
    const lido: unknown = JSON.parse(safeStorage.decryptString(Buffer.from(bytes)))
    if (typeof lido !== 'object' || lido === null || Array.isArray(lido)) throw new Error('não é um cofre')
    return new Map(Object.entries(lido).filter(([, valor]) => typeof valor === 'string'))
  },
  escrever: segredos => safeStorage.encryptString(JSON.stringify(Object.fromEntries(segredos))),
})

export class SecretStore {
  private readonly arquivo: Arquivo<Segredos>
  private segredos = new Map<string, string>()
  private modo: SecretMode = { mode: 'ephemeral', why: 'nao-carregado' }

  static defaultFile(): string {
    return join(app.getPath('userData'), 'secrets.v1.bin')
  }

  constructor(
    file: string,
    private readonly sistema = SISTEMA,
  ) {
    this.arquivo = new Arquivo(file, cifrado(sistema), { privado: true })
  }

  async load(): Promise<SecretMode> {
    const cifra = encryptionAvailability(this.sistema)
    this.segredos = new Map(cifra.ok ? await this.arquivo.ler() : [])
    for (const valor of this.segredos.values()) secretValues.add(valor)
    this.modo = cifra.ok ? { mode: 'persisted' } : { mode: 'ephemeral', why: cifra.why }
    return this.modo
  }

  get(key: string): string | null {
    return this.segredos.get(key) ?? null
  }

  async set(key: string, value: string): Promise<SecretMode> {
    const anterior = this.segredos.get(key)
    secretValues.add(value)
    this.segredos.set(key, value)
    await this.gravar(key, anterior)
    return this.modo
  }

  async clear(key: string): Promise<void> {
    const anterior = this.segredos.get(key)
    this.segredos.delete(key)
    await this.gravar(key, anterior)
  }

  /** What a page may know. */
  status(): SecretStatus {
    return Object.fromEntries(
      [...this.segredos].map(([key, valor]) => [key, { configured: true, hint: hint(valor) }]),
    )
  }

  /** The value that went out stays masked until it has left the disk too. */
  private async gravar(key: string, anterior: string | undefined): Promise<void> {
    if (this.modo.mode === 'persisted') await this.arquivo.mudar(guardados => this.juntar(guardados, key))
    if (anterior !== undefined && ![...this.segredos.values()].includes(anterior))
      secretValues.delete(anterior)
  }

  /** Another run of the application may have stored secrets that this one has never read. */
  private juntar(guardados: Segredos, mudada: string): Segredos {
    const todos = new Map([...guardados, ...this.segredos])
    if (!this.segredos.has(mudada)) todos.delete(mudada)
    return todos
  }
}

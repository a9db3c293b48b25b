// The person's credentials, encrypted as one block by the operating system. Where it can't, they live in memory and
// are gone when the application quits.
import { app, safeStorage } from 'electron'
import { mapa, texto } from '../../../shared/leitores'
import type { SecretMode, SecretStatus } from '../../../shared/registros/aplicacao'
import { conexaoDoSegredo } from '../../../shared/segredos'
import { existe } from '../disco/caminhos'
import { emDados } from '../disco/dados'
import { Arquivo, type Formato, json, lerInteiro, type Mudanca, mover } from '../disco/disco'
import { Lembrado } from '../disco/lembrado'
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

/** Connectors also ask for folders, accounts and names of shops, which lie here as well. */
const ehCredencial = (key: string) =>
  !conexaoDoSegredo(key) || /key|token|secret|pass|pwd|auth|cred/i.test(key.split('.').at(-1)!)

type Segredos = ReadonlyMap<string, string>

const SEGREDOS = json<Segredos>(
  lido =>
    new Map(
      Object.entries(mapa(lido) ?? {}).filter((par): par is [string, string] => texto(par[1]) !== undefined),
    ),
  { recuo: 0, embrulhar: segredos => Object.fromEntries(segredos) },
)

const cifrado = ({ safeStorage }: Sistema): Formato<Segredos> => ({
  ler: bytes => {
    const { valor, escrever } = SEGREDOS.ler(
      bytes && Buffer.from(safeStorage.decryptString(Buffer.from(bytes))),
    )
    return { valor, escrever: novo => safeStorage.encryptString(String(escrever(novo))) }
  },
})

async function abrirCofre(caminho: string, sistema: Sistema): Promise<Arquivo<Segredos>> {
  const formato = cifrado(sistema)
  const antigo = emDados('segredosDoElectron')
  // The layer used Electron's file as well until it got its own, and takes along what it stored there.
  if (antigo !== caminho && !(await existe(caminho)))
    try {
      formato.ler(await lerInteiro(antigo)) // Fails for what Electron has encrypted.
      await mover(antigo, caminho)
    } catch {}
  return new Arquivo(caminho, formato, { privado: true })
}

export class SecretStore {
  private segredos = new Lembrado<Segredos>(new Map())
  private modo: SecretMode = { mode: 'ephemeral', why: 'nao-carregado' }

  static defaultFile(): string {
    return emDados(process.versions.electron ? 'segredosDoElectron' : 'segredosDaCamada')
  }

  constructor(
    private readonly file: string,
    private readonly sistema = SISTEMA,
  ) {}

  async load(): Promise<SecretMode> {
    const cifra = encryptionAvailability(this.sistema)
    this.modo = cifra.ok ? { mode: 'persisted' } : { mode: 'ephemeral', why: cifra.why }
    const arquivo = cifra.ok ? await abrirCofre(this.file, this.sistema) : undefined
    this.segredos = new Lembrado<Segredos>(new Map(), arquivo)
    await this.segredos.ler()
    this.mascarar()
    return this.modo
  }

  get(key: string): string | null {
    return this.segredos.atual.get(key) ?? null
  }

  async set(key: string, value: string): Promise<SecretMode> {
    secretValues.add(value, ehCredencial(key))
    await this.mudar(key, segredos => new Map([...segredos, [key, value]]))
    return this.modo
  }

  clear(key: string): Promise<void> {
    return this.mudar(key, segredos => new Map([...segredos].filter(([outra]) => outra !== key)))
  }

  /** What a page may know of the secrets. */
  status(): SecretStatus {
    return Object.fromEntries(
      [...this.segredos.atual].map(([key, valor]) => [key, { configured: true, hint: hint(valor) }]),
    )
  }

  /** A value that is replaced stays masked until it has left the disk too. */
  private async mudar(key: string, muda: Mudanca<Segredos>): Promise<void> {
    const anterior = this.get(key)
    await this.segredos.mudar(muda)
    if (anterior !== null) secretValues.delete(anterior)
    this.mascarar()
  }

  /** Has `redact` mask every secret, those that another run of the application has stored included. */
  private mascarar(): void {
    for (const [key, valor] of this.segredos.atual) secretValues.add(valor, ehCredencial(key))
  }
}

/*
 * Switches the memory shared between sites and, while it is on, shows the folder with the
 * summaries. The switch saves first and then asks for the folder's state, to report whether it was
 * really made. The panel for the folder is mounted only after the save and reads that state for
 * itself; from then on, refreshing and erasing replace it with what the call answers.
 */
import { useEffect, useRef, useState } from 'react'
import { pl } from '../../../shared/formatos'
import type { EstadoDoAcervo } from '../../../shared/registros/sites'
import { abrirPasta } from '../../base/avisos/abrirPasta'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { LinhaDeChave } from '../../base/controles/Campos'
import { mudarAjustes } from './ajustes'
import { Secao } from './linhas'
import './memoria.css'

/**
 * Used wherever the folder should be there but isn't: after switching on and after refreshing.
 */
const naoMontou = () => avisar('não deu para montar o acervo. confira o espaço em disco', 'erro')

/** The switch for the memory that all sites share, and the folder in which it lies. */
export function MemoriaDosSites({ ligada }: { ligada: boolean }) {
  // While a save is running the folder's panel is kept out of the page, so that it mounts
  // afterwards and its first read meets the setting already saved.
  const [guardando, setGuardando] = useState(false)

  // Nothing is announced unless the save succeeded. Switching off ends there; switching on goes on
  // to check the folder.
  async function ligar(memoriaCompartilhada: boolean) {
    setGuardando(true)
    const guardou = await mudarAjustes({ memoriaCompartilhada })
    setGuardando(false)
    if (!guardou) return
    if (!memoriaCompartilhada) {
      avisar('memória compartilhada desligada — o índice saiu de todos os CLAUDE.md')
      return
    }
    // This answers once the folder is made, when the memory may have been switched off again.
    const acervo = await mivo.acervo.estado().catch(() => null)
    // Only an explicit false ends this silently. If the state couldn't be read acervo is null, the
    // comparison is with undefined, and the failure is reported below.
    if (acervo?.ligado === false) return
    if (acervo?.existe) avisar('memória compartilhada ligada — índice em cada CLAUDE.md e acervo montado')
    else naoMontou()
  }

  return (
    <Secao
      titulo="Memória entre os sites"
      nota="por padrão um cliente não aparece na conversa do outro. aqui é onde isso muda."
    >
      <LinhaDeChave
        titulo="os sites sabem uns dos outros"
        nota={
          <>
            cada site tem o seu <code>CLAUDE.md</code>, e por padrão eles são independentes — um cliente não
            aparece na conversa do outro. ligando isto, o Mivo acrescenta ao arquivo de cada site um índice
            dos demais. <strong>custa mais token em toda resposta de todo site.</strong>
          </>
        }
        ligada={ligada}
        onMudar={ligar}
      />
      {ligada && !guardando && <Acervo />}
    </Secao>
  )
}

function Acervo() {
  /** Null until it has been read, which takes as long as the folder is being made. */
  const [acervo, setAcervo] = useState<EstadoDoAcervo | null>(null)
  // Starts as true because the first read waits for the folder too, and the refresh button shows
  // that as its own work.
  const [montando, setMontando] = useState(true)
  const botaoDeAtualizar = useRef<HTMLButtonElement>(null)
  // False during any refresh as well, so the folder can't be opened or erased while it is being
  // made.
  const existe = !!acervo?.existe && !montando

  // If the read fails acervo stays null: opening and erasing remain disabled, but refreshing
  // becomes available and serves as another try.
  useEffect(() => {
    mivo.acervo
      .estado()
      .then(setAcervo, () => avisar('não deu para ler o acervo dos sites', 'erro'))
      .finally(() => setMontando(false))
  }, [])

  async function atualizar() {
    setMontando(true)
    try {
      const novo = await mivo.acervo.atualizar()
      setAcervo(novo)
      // The same time as before means that nothing was written, though the call didn't fail.
      // acervo is still the state from before the call here, since setAcervo changes it only for
      // the next render.
      if (novo.atualizadoEm === acervo?.atualizadoEm) naoMontou()
      else avisar(`acervo atualizado — ${pl(novo.sites, 'site', 'sites')}`)
    } catch {
      naoMontou()
    }
    setMontando(false)
  }

  async function apagar() {
    try {
      // The answer is the state after erasing; without a folder in it, conta changes its text and
      // both folder buttons are disabled.
      setAcervo(await mivo.acervo.apagar())
      // The button that removes is disabled now, and would drop the focus.
      botaoDeAtualizar.current?.focus()
      avisar('acervo apagado — dá para montar de novo quando quiser')
    } catch {
      avisar('não deu para apagar o acervo', 'erro')
    }
  }

  return (
    <div>
      <h4>acervo dos sites</h4>
      <p>
        um resumo por site — como ele funciona, como foi construído — e o catálogo do que já foi usado em
        todos. é o que faz o próximo site nascer com o repertório da casa.
      </p>
      <p className="acervo-conta">
        {acervo && (
          <>
            <strong>{conta(acervo)}</strong>
            <code>{acervo.onde}</code>
          </>
        )}
      </p>
      <p className="miudo">
        é <strong>montado dos arquivos</strong>, sem gastar turno. junta informação de clientes diferentes num
        lugar só, não sai desta máquina, e some se você apagar.
      </p>
      <div className="acervo-botoes">
        <Botao ref={botaoDeAtualizar} ocupado={montando && 'montando'} onClick={atualizar}>
          atualizar acervo
        </Botao>
        <Botao disabled={!existe} onClick={() => abrirPasta(mivo.acervo.abrir())}>
          abrir a pasta
        </Botao>
        <Botao tom="perigo" disabled={!existe} onClick={apagar}>
          apagar
        </Botao>
      </div>
    </div>
  )
}

/**
 * The counts are shown only for a folder that exists: 3 sites and 12 features end in "12 features
 * catalogadas".
 */
function conta({ existe, sites, features }: EstadoDoAcervo): string {
  if (!existe) return 'ainda não montado'
  return `${pl(sites, 'site', 'sites')} · ${features} features catalogadas`
}

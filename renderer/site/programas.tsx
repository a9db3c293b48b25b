// A site that somebody else has made may bring programs, and the person decides whether they run on this machine.
import type { ProjectSummary } from '../../shared/registros/sites'
import { Confirmar } from '../base/controles/Confirmar'
import { Observavel, useObservavel } from '../base/observavel'

/** The question that is open, and how to answer it. */
const pergunta = new Observavel<{ projectId: string; responder: (deixa: boolean) => void } | null>(null)

/** The person may have left the site since they started it: then the question waits there, and is in nobody's way. */
const usePergunta = (projectId: string) => {
  const aberta = useObservavel(pergunta)
  return aberta?.projectId === projectId ? aberta : null
}

export const usePerguntando = (projectId: string) => usePergunta(projectId) !== null

/** Does what may run a site's programs, if need be after the person has let them. Null when they haven't. */
export async function comProgramas<T>(projectId: string, fazer: () => Promise<T>): Promise<T | null> {
  try {
    return await fazer()
  } catch (erro) {
    if ((erro as Error).message !== 'E_PROGRAMAS') throw erro
  }
  const deixa = await new Promise<boolean>(responder => pergunta.mudar({ projectId, responder }))
  if (!deixa) return null
  await mivo.dev.liberar(projectId)
  return fazer()
}

export function PerguntaDosProgramas({ site: { id, autor } }: { site: ProjectSummary }) {
  const aberta = usePergunta(id)
  if (!aberta) return null
  const { responder } = aberta
  return (
    <Confirmar
      titulo="Deixar os programas deste site rodarem?"
      texto={
        <>
          {autor ? 'Este modelo' : 'Esta pasta'} traz programas de{' '}
          {autor ? <strong>{autor}</strong> : 'quem fez o site'}, que vão rodar neste computador: deixe só se
          você confia em quem os fez.
        </>
      }
      acao="deixar rodar"
      onConfirmar={() => responder(true)}
      onFechar={() => {
        pergunta.mudar(null)
        // A yes also closes the dialog, and comes right after that.
        queueMicrotask(() => responder(false))
      }}
    />
  )
}

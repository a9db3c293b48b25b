/** Shown on the stage in place of a model that doesn't open. */
export const SemObjeto = ({ motivo, colecao }: { motivo: string; colecao: string }) => (
  <div className="vazio">
    <h3 className="titulo">{motivo || 'não deu para abrir o modelo'}</h3>
    <p>o modelo continua existindo no {colecao} — o botão acima abre a página dele no navegador.</p>
  </div>
)

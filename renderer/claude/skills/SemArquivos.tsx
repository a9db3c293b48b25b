/** Of a skill that came without the files that its text uses. */
export const SemArquivos = () => (
  <p className="miudo">veio sem os arquivos que ela usa, e pode não fazer tudo o que promete.</p>
)

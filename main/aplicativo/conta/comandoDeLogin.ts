// "claude" alone works only where somebody installed it. Mivo carries the program, under a path that may need quotes.

const SEM_ASPAS = /^[\w@%+:,./-]+$/

/** One word, for a shell of Unix. */
export const entreAspas = (palavra: string): string =>
  SEM_ASPAS.test(palavra) ? palavra : `'${palavra.replaceAll("'", "'\\''")}'`

/** For the person to paste into a terminal. */
export function comandoDeLogin(executavel: string): string {
  if (process.platform !== 'win32') return `${entreAspas(executavel)} auth login`
  // cmd.exe, PowerShell and Git's Bash each take a quoted program differently; this line means the same to all of them.
  // PowerShell ends such a text at curly quotes too.
  const programa = executavel.replace(/['‘’‚‛]/g, '$&$&')
  return `powershell -c "& '${programa}' auth login"`
}

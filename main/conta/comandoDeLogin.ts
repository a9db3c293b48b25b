// "claude" alone works only where somebody installed it. Mivo carries the program, under a path that may need quotes.

const SEM_ASPAS = /^[\w@%+:,./-]+$/

/** For the person to paste into a terminal. */
export function comandoDeLogin(executavel: string): string {
  if (process.platform !== 'win32') {
    const programa = SEM_ASPAS.test(executavel) ? executavel : `'${executavel.replaceAll("'", "'\\''")}'`
    return `${programa} auth login`
  }
  // cmd.exe, PowerShell and Git's Bash each take a quoted program differently; this line means the same to all of them.
  // PowerShell ends such a text at curly quotes too.
  const programa = executavel.replace(/['‘’‚‛]/g, '$&$&')
  return `powershell -c "& '${programa}' auth login"`
}

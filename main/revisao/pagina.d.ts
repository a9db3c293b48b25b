// What runs in the reviewed page, as the main process sees it: functions that travel as text. The folder itself is
// compiled with the page's types, this process without.

type FuncaoDaPagina = (...args: never[]) => unknown

export const medir: FuncaoDaPagina

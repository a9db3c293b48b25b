/** Whether a page can be photographed: "nua" before any style sheet, "chegando" without some letters or pictures. */
export type Aparencia = 'nua' | 'chegando' | 'pronta'

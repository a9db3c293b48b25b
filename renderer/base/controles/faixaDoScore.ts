/** The colour of a score from 0 to 100: a high one is a good prospect. */
export const faixaDoScore = (score: number) =>
  score >= 76 ? 'verde' : score >= 51 ? 'amarelo' : score >= 26 ? 'laranja' : 'vermelho'

/** Remembers whether anything from outside the site has entered the agent's context. */
export class ExternalContentTracker {
  private turno = false
  private sessao = false

  get turnTainted(): boolean {
    return this.turno
  }

  get sessionTainted(): boolean {
    return this.sessao
  }

  mark(): void {
    this.turno = true
    this.sessao = true
  }

  startTurn(): void {
    this.turno = false
  }

  reset(): void {
    this.turno = false
    this.sessao = false
  }
}

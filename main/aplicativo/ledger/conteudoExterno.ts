/** Remembers whether anything from outside the site has entered the conversation in this turn. */
export class ExternalContentTracker {
  private externo = false

  get turnTainted(): boolean {
    return this.externo
  }

  mark(): void {
    this.externo = true
  }

  startTurn(): void {
    this.externo = false
  }
}

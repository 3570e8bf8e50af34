/** Holds back who needs the agent until its configuration stands. Opens once, at the latest when all is over. */
export class StartGate {
  #open = () => {};
  #isStopping = false;
  readonly opened = new Promise<void>((opened) => (this.#open = opened));

  get isStopping(): boolean {
    return this.#isStopping;
  }

  open(): void {
    this.#open();
  }

  stop(): void {
    this.#isStopping = true;
    this.#open();
  }
}

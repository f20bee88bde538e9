/**
 * Holds off further taps from the first one until its work has ended. A second tap can come before a slow phone shows the
 * first one's effect, and what is done twice can cost money.
 */
export class Guard {
  #isBusy = false;

  get isBusy(): boolean {
    return this.#isBusy;
  }

  /** Resolves to what came of the work, or to nothing when other work is going on. */
  async run<T>(work: () => T | Promise<T>): Promise<T | undefined> {
    if (this.#isBusy) return undefined;
    this.#isBusy = true;
    try {
      return await work();
    } finally {
      this.#isBusy = false;
    }
  }
}

/**
 * Ignores further taps while an action is running. Use it wherever doing something twice would matter, as a
 * slow phone may not react before the second tap.
 */
export class Guard {
  #isBusy = false;

  get isBusy(): boolean {
    return this.#isBusy;
  }

  /** Returns the result of the work, or undefined if other work is still running. */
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

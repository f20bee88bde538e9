interface Tabs<K> {
  readonly keys: () => readonly K[];
  readonly isChanged: (key: K) => boolean;
  readonly choose: (key: K) => void;
  /** Asks about the chosen one; `unsaved` makes it. */
  readonly mayLeaveChosen: () => Promise<boolean>;
}

/** For a form whose tabs are sent or saved each by itself: who leaves is asked about each of them, and sees it meanwhile. */
export class SeparateTabs<K> {
  readonly #tabs: Tabs<K>;
  /** What the user doesn't mind losing, while they are asked about the rest. */
  readonly #givenUp = new Set<K>();

  constructor(tabs: Tabs<K>) {
    this.#tabs = tabs;
  }

  /** The first tab that still holds something. */
  waiting(): K | undefined {
    return this.#tabs.keys().find((key) => !this.#givenUp.has(key) && this.#tabs.isChanged(key));
  }

  readonly mayLeave = async (): Promise<boolean> => {
    try {
      for (let key = this.waiting(); key !== undefined; key = this.waiting()) {
        this.#tabs.choose(key);
        if (!(await this.#tabs.mayLeaveChosen())) return false;
        this.#givenUp.add(key);
      }
      return true;
    } finally {
      this.#givenUp.clear();
    }
  };
}

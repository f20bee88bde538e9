import { HttpErrorResponse } from '@angular/common/http';
import { type MonoTypeOperatorFunction, tap } from 'rxjs';
import { outcome } from '@core/data/outcome';
import type { Reply } from '@core/data/reply';
import { Drafts } from '@core/session/drafts';

/**
 * A message that couldn't be sent because the session had ended: it stands there again when its form is next opened, once.
 * `answered` is the id of the message that it answers, if any. Make it in a field.
 */
export class Unsent<T extends object> {
  readonly #drafts: Drafts<T>;

  constructor(kind: string) {
    this.#drafts = new Drafts<T>(kind);
  }

  take(answered = ''): T | null {
    const letter = this.#drafts.find(answered);
    if (letter) this.#drafts.drop(answered);
    return letter;
  }

  /** For the request that sends it. */
  keep(letter: T, answered = ''): MonoTypeOperatorFunction<Reply> {
    const keep = () => this.#drafts.keep(answered, letter);
    return tap({
      next: (reply) => {
        if (outcome(reply).ended) keep();
      },
      error: (fault: unknown) => {
        if (fault instanceof HttpErrorResponse && fault.status === 401) keep();
      },
    });
  }
}

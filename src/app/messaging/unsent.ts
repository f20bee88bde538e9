import { DestroyRef, effect, inject, untracked } from '@angular/core';
import { Router } from '@angular/router';
import type { Question } from '@core/feedback/alert.service';
import { Drafts } from '@core/session/drafts';

/** Before a message is left that nobody has got yet. */
export const SEND_MESSAGE: Question = {
  header: 'Message not sent',
  message: 'What you have entered is lost when you leave. Would you like to send it?',
  yes: 'Send',
  no: 'Leave',
};

/**
 * A message while it is written: when the phone ends the app or the service the session, it stands there again as its form is
 * next opened. Who leaves the form begins anew. Make it in a field.
 */
export class Unsent<T extends object> {
  readonly #drafts: Drafts<T>;
  #of?: string;

  constructor(kind: string, letter: () => T) {
    this.#drafts = new Drafts<T>(kind);
    const router = inject(Router);
    let before: string | undefined;
    effect(() => {
      const written = letter();
      const text = JSON.stringify(written);
      const isTyped = text !== (before ??= text);
      before = text;
      if (isTyped) untracked(() => this.#drafts.keep(this.#of ?? '', written));
    });
    inject(DestroyRef).onDestroy(() => {
      if (!router.url.startsWith('/authentication-')) this.#drafts.drop(this.#of ?? '');
    });
  }

  /** What there is of the message to this client, or of the answer to that message: to be called once that is known. */
  find(of = ''): T | null {
    this.#of = of;
    return this.#drafts.find(of);
  }
}

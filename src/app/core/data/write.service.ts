import { Injectable, inject } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import { MessageConstants } from '@core/constants/message.constants';
import { ToastService } from '@core/feedback/toast.service';
import { StateService } from '@core/state/state.service';
import { type DoneRule, outcome } from './outcome';
import type { Reply, ServerRecord } from './reply';

export interface Write {
  readonly send: () => Observable<Reply>;
  /** What counts as done; `success` in the payload unless told otherwise. */
  readonly rule?: DoneRule;
  /** The toast after it was done; none when absent. */
  readonly ok?: string;
  /** The toast after a refusal that carries no text of its own, or what to say of the one that it carries. */
  readonly refused?: string | ((error: string) => string);
  /** Show `refused` whatever text the service gives. */
  readonly isOwnText?: boolean;
  /** The full-screen loader, the submitting mark of the form, or neither. */
  readonly loader?: 'screen' | 'form' | 'none';
}

/** The one way to write: loader on, send, judge, tell, loader off in every case. */
@Injectable({ providedIn: 'root' })
export class WriteService {
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);

  /** Resolves to the payload when the write was done, else to nothing; the user has been told why. */
  async runWrite({
    send,
    rule,
    ok,
    refused,
    isOwnText,
    loader = 'screen',
  }: Write): Promise<ServerRecord | null> {
    const { isLoadingScreen, isLoading } = this.#state.globalState;
    const flag = loader === 'screen' ? isLoadingScreen : loader === 'form' ? isLoading : null;
    flag?.set(true);
    try {
      const reply = await lastValueFrom(send(), { defaultValue: null });
      const { done, ended, error, payload } = outcome(reply, rule);
      if (done) {
        if (ok) this.#toast.info(ok);
        return payload;
      }
      const text = typeof refused === 'function' ? refused(error) : (!isOwnText && error) || refused;
      if (!ended) this.#toast.danger(text || MessageConstants.CLIENT_ERROR_MESSAGE);
      return null;
    } catch {
      // The data road has already told the user.
      return null;
    } finally {
      flag?.set(false);
    }
  }
}

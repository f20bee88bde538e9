import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { type Observable, lastValueFrom } from 'rxjs';
import { MessageConstants } from '@core/constants/message.constants';
import { AlertService, type Question } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { now } from '@core/records/clock';
import { markup } from '@core/records/markup';
import { Unanswered } from '@core/session/unanswered';
import { StateService } from '@core/state/state.service';
import { type DoneRule, type Outcome, outcome } from './outcome';
import { RefusedRead } from './read-reply';
import type { Reply, ServerRecord } from './reply';

/** A form that is saved by a write, usually `EditedForm`. */
export interface SentForm {
  /** Identifies the form's draft, or undefined if no draft is kept. */
  readonly key: string | undefined;
  /** Called before sending. */
  keep(): void;
  /** Called after a successful write. */
  end(): void;
}

/** A question whose answer is sent with the request. */
export interface WriteQuestion extends Question {
  readonly yesFields?: ServerRecord;
  /** Without these, "no" cancels the write. */
  readonly noFields?: ServerRecord;
}

export interface Write {
  /** Asked before anything is sent. */
  readonly ask?: WriteQuestion;
  /**
   * `answers` has the fields for the user's answers to all questions. If this first reads something and the service
   * refuses, the user is told the reason.
   */
  readonly send: (answers: ServerRecord) => Observable<Reply>;
  /**
   * Set this if each request adds a new record: names that record, such as "payment from Ana Lima". If the
   * response was lost, the record may already exist, so the user is asked before another one with the same
   * name is sent. Don't run this write under a loader of your own, which would cover the question.
   */
  readonly adds?: string;
  /** Like `adds`, for something that is sent, such as "message to Ana Lima". */
  readonly sends?: string;
  /**
   * The form being saved. Its draft is kept until the write succeeds, and its key is used instead of the name
   * in `adds`.
   */
  readonly form?: SentForm;
  /** How to recognise success. Defaults to `success` in the payload. */
  readonly rule?: DoneRule;
  /** The toast after success, if any. */
  readonly ok?: string;
  /** Added to `ok`: who was notified. Replaced by the service's own text if it couldn't notify everybody. */
  readonly notifiedText?: string;
  /**
   * The toast after a refusal if the service gives no reason, or a function that rewords the service's
   * reason.
   */
  readonly refused?: string | ((error: string) => string);
  /** Called after the user has been told about a refusal, e.g. to let them try again. */
  readonly onRefused?: () => unknown;
  /** Always show `refused` instead of the service's reason. */
  readonly ignoresServiceText?: boolean;
  /**
   * Returns the question if the service asked one instead of saving, or null. The answer goes into a second
   * request.
   */
  readonly questionIn?: (payload: ServerRecord) => WriteQuestion | null;
  /** The full-screen loader, the spinner of the form's button, or none if the user needn't wait. */
  readonly loader?: 'screen' | 'form' | 'none';
}

/**
 * Use this for everything that saves, deletes or sends: it asks first if needed, shows the loader and reports
 * the result.
 */
@Injectable({ providedIn: 'root' })
export class WriteService {
  readonly #alert = inject(AlertService);
  readonly #loader = inject(LoaderService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #unanswered = inject(Unanswered);

  /**
   * Returns the payload if the write succeeded. Otherwise returns null, and the user has been told why. While
   * a write is running or its question is open, further taps do nothing.
   */
  async runWrite(write: Write): Promise<ServerRecord | null> {
    if (write.loader === 'none') return this.#run(write);
    return (await this.#state.globalState.writes.run(() => this.#run(write))) ?? null;
  }

  async #run(write: Write, earlierAnswers: ServerRecord = {}): Promise<ServerRecord | null> {
    const name = write.adds ?? write.sends;
    const key = name && (write.form?.key ?? name);
    if (key && this.#unanswered.has(key)) {
      const question = unconfirmedQuestion(name, !write.adds);
      if ((await this.#alert.ask(question)) !== 'yes') return null;
    }
    const answer = write.ask ? await this.#ask(write.ask) : {};
    if (!answer) return null;
    const answers = { ...earlierAnswers, ...answer };
    write.form?.keep();
    if (key) this.#unanswered.add(key);
    try {
      const reply = await this.#send(write, answers);
      // No reply means that the session ended first. The write may have succeeded, so it stays unconfirmed.
      if (key && reply) this.#unanswered.delete(key);
      const result = outcome(reply, write.rule);
      const question = write.questionIn?.(result.payload);
      return question ? await this.#run({ ...write, ask: question }, answers) : this.#report(result, write);
    } catch (failure) {
      const isRefused =
        failure instanceof RefusedRead || (failure instanceof HttpErrorResponse && failure.status === 401);
      if (key && isRefused) this.#unanswered.delete(key);
      if (failure instanceof RefusedRead)
        return this.#refuse(failure.message || refusalText(write, ''), write.onRefused);
      // `BaseDataService` has shown the error. The write may have succeeded all the same, so lists reload as
      // after a refusal.
      this.#state.globalState.latestRefusalTime.set(now());
      return null;
    }
  }

  #send({ send, loader }: Write, answers: ServerRecord): Promise<Reply | null> {
    const reply = () => lastValueFrom(send(answers), { defaultValue: null });
    return loader === 'none' ? reply() : this.#loader.during(reply, loader);
  }

  /** Returns the fields of the answer, or null if the user cancels. */
  async #ask(question: WriteQuestion): Promise<ServerRecord | null> {
    const answer = await this.#alert.ask(question);
    if (answer === 'yes') return question.yesFields ?? {};
    return (answer === 'no' && question.noFields) || null;
  }

  #report({ done, ended, error, payload }: Outcome, write: Write): ServerRecord | null {
    if (ended) return null;
    if (!done) return this.#refuse(refusalText(write, error), write.onRefused);
    write.form?.end();
    const { now_to_pay, kept_price, kept_note, not_told } = payload;
    const notes = [now_to_pay, kept_price, kept_note, not_told || write.notifiedText];
    const text = [write.ok, ...notes].filter(Boolean).join('<br/>');
    if (text) this.#toast.info(text);
    return payload;
  }

  #refuse(text: string | undefined, onRefused: Write['onRefused']): null {
    this.#toast.danger(text || MessageConstants.CLIENT_ERROR_MESSAGE);
    this.#state.globalState.latestRefusalTime.set(now());
    onRefused?.();
    return null;
  }
}

const refusalText = ({ refused, ignoresServiceText }: Write, error: string) =>
  typeof refused === 'function' ? refused(error) : (!ignoresServiceText && error) || refused;

const unconfirmedQuestion = (name: string, isSent: boolean): Question => {
  const [act, done] = isSent ? ['Send', 'sent'] : ['Save', 'saved'];
  return {
    header: markup`${act} the ${name} again?`,
    message: `It may already have been ${done}. Please check first.`,
    yes: `${act} again`,
    no: 'Cancel',
  };
};

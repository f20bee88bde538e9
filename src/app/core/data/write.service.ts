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
import type { Reply, ServerRecord } from './reply';

/** A form that is stored by a write; `Typed` is one. */
export interface SentForm {
  /** Tells it from all others of its kind; nothing where the phone keeps nothing of it. */
  readonly key: string | undefined;
  /** It is about to be sent. */
  keep(): void;
  /** It is stored. */
  end(): void;
}

/** A question whose answer goes into the request. */
export interface WriteQuestion extends Question {
  readonly yesFields?: ServerRecord;
  /** Without these, "no" cancels the write. */
  readonly noFields?: ServerRecord;
}

export interface Write {
  /** Asked before anything is sent. */
  readonly ask?: WriteQuestion;
  /** `answers` has the fields of all questions that the user has answered. */
  readonly send: (answers: ServerRecord) => Observable<Reply>;
  /**
   * What each sending adds, such as "payment from Ana Lima". After a lost answer it may be there already, so that the next
   * sending of the same name asks first: not while a loader of the caller's covers the question.
   */
  readonly adds?: string;
  /** The same for what somebody else then has, such as "message to Ana Lima". */
  readonly sends?: string;
  /** The form that is stored by it. What was typed is kept until then, and its own key is asked about, not the name above. */
  readonly form?: SentForm;
  /** What counts as done; `success` in the payload unless told otherwise. */
  readonly rule?: DoneRule;
  /** The toast after it was done; none when absent. */
  readonly ok?: string;
  /** Said with it: whom it tells. The service knows better who of them could not be told. */
  readonly told?: string;
  /** The toast after a refusal without a text of its own, in place of the usual one, or what to say of the text that it has. */
  readonly refused?: string | ((error: string) => string);
  /** Show `refused` whatever text the service gives. */
  readonly ignoresServiceText?: boolean;
  /** The question that the service answers with instead of doing the write, or null. The answer is sent in a second request. */
  readonly questionIn?: (payload: ServerRecord) => WriteQuestion | null;
  /** The full-screen loader, the spinner of the form's button, or neither, for what the user needn't wait for. */
  readonly loader?: 'screen' | 'form' | 'none';
}

/** The one way to write: ask, loader on, send, judge, tell, loader off in every case. */
@Injectable({ providedIn: 'root' })
export class WriteService {
  readonly #alert = inject(AlertService);
  readonly #loader = inject(LoaderService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #unanswered = inject(Unanswered);

  /**
   * Resolves to the payload when the write was done, else to nothing; the user has been told why. A second tap, from the
   * question on until the reply, does nothing.
   */
  async runWrite(write: Write): Promise<ServerRecord | null> {
    if (write.loader === 'none') return this.#run(write);
    return (await this.#state.globalState.writes.run(() => this.#run(write))) ?? null;
  }

  async #run(write: Write, earlierAnswers: ServerRecord = {}): Promise<ServerRecord | null> {
    const { adds, sends, ask, loader, send, questionIn, ...rest } = write;
    const name = adds ?? sends;
    const key = name && (rest.form?.key ?? name);
    if (key && this.#unanswered.has(key) && (await this.#alert.ask(unconfirmed(name, !adds))) !== 'yes')
      return null;
    const answer = ask ? await this.#ask(ask) : {};
    if (!answer) return null;
    const answers = { ...earlierAnswers, ...answer };
    const sent = () => lastValueFrom(send(answers), { defaultValue: null });
    rest.form?.keep();
    if (key) this.#unanswered.add(key);
    try {
      const reply = await (loader === 'none' ? sent() : this.#loader.during(sent, loader));
      // What comes after the session has ended is never read: nobody knows what became of it.
      if (key && reply) this.#unanswered.delete(key);
      const result = outcome(reply, rest.rule);
      const question = questionIn?.(result.payload);
      return question ? await this.#run({ ...write, ask: question }, answers) : this.#tell(result, rest);
    } catch (fault) {
      if (key && fault instanceof HttpErrorResponse && fault.status === 401) this.#unanswered.delete(key);
      // The data road has already told the user. It may be done all the same: lists ask again, as after a refusal.
      this.#state.globalState.lastestRefusalTime.set(now());
      return null;
    }
  }

  /** Returns the fields of the answer, or null if the user cancels. */
  async #ask(question: WriteQuestion): Promise<ServerRecord | null> {
    const answer = await this.#alert.ask(question);
    if (answer === 'yes') return question.yesFields ?? {};
    return (answer === 'no' && question.noFields) || null;
  }

  #tell(
    { done, ended, error, payload }: Outcome,
    { form, ok, told, refused, ignoresServiceText }: Omit<Write, 'send'>,
  ): ServerRecord | null {
    if (done) {
      form?.end();
      const { now_to_pay, paid_more, not_told } = payload;
      const text = [ok, now_to_pay, paid_more, not_told || told].filter(Boolean).join('<br/>');
      if (text) this.#toast.info(text);
      return payload;
    }
    const text = typeof refused === 'function' ? refused(error) : (!ignoresServiceText && error) || refused;
    if (ended) return null;
    this.#toast.danger(text || MessageConstants.CLIENT_ERROR_MESSAGE);
    this.#state.globalState.lastestRefusalTime.set(now());
    return null;
  }
}

const unconfirmed = (name: string, isSent: boolean): Question => {
  const [act, done] = isSent ? ['Send', 'sent'] : ['Save', 'saved'];
  return {
    header: markup`${act} the ${name} again?`,
    message: `The last one was never confirmed. It may have been ${done}: please check before you ${act.toLowerCase()} it again.`,
    yes: `${act} again`,
    no: 'Cancel',
  };
};

import { signal } from '@angular/core';
import { newKey } from '@core/records/new-key';
import { answerTo, withAnswerOf } from './kept-answer';
import {
  type QuestionRecord,
  isChosen,
  isTicked,
  isUnanswered,
  parseQuestions,
  readQuestions,
  startQuestion,
  tickedValues,
  toClientAnswer,
} from './question';

/** The form of a client of the business, or that of somebody who is only just signing up. */
export type QuestionFormKind = 'client' | 'sign-up';

/** A client form while it is filled in. Pages show its questions with `app-question-list`. */
export class QuestionForm {
  readonly #kind: QuestionFormKind;
  readonly #questions = signal<readonly QuestionRecord[]>([]);
  readonly questions = this.#questions.asReadonly();
  readonly #begun = signal('[]');
  /** The answers before anybody has given one. */
  readonly begun = this.#begun.asReadonly();
  /** By it the service knows a form that is sent again from one that somebody else has filled in. */
  readonly key = newKey();

  constructor(kind: QuestionFormKind) {
    this.#kind = kind;
  }

  /** Starts anew with the questions of a form, given as the service sends them. */
  prepare(definition: unknown): void {
    this.#questions.set(
      readQuestions(definition).map((question) => {
        const started = startQuestion(question, false);
        // People choose from every list: a default taken over unread is no answer.
        return question.type === 'select' ? { ...started, answers: '', noDefaultSelected: true } : started;
      }),
    );
    this.#begun.set(this.answers());
  }

  /** The business has changed the form meanwhile: what was answered stays, and what is missing by now is marked. */
  renew(definition: unknown): void {
    const questions = parseQuestions(definition);
    const answered = this.#questions();
    this.prepare(questions);
    this.resume(answered);
    this.check();
  }

  /** Takes over what was answered before, also as JSON text, as far as it is still asked. */
  resume(answered: unknown): void {
    const answers = parseQuestions(answered);
    this.#questions.update((asked) =>
      asked.map((question) => withAnswerOf(question, answerTo(question, answers))),
    );
  }

  change(place: number, question: QuestionRecord): void {
    const isInValidAnswer = question.isInValidAnswer && isUnanswered(question);
    this.#questions.update((questions) => questions.with(place, { ...question, isInValidAnswer }));
  }

  /** Marks the needed answers that are missing, and tells whether there are none. */
  check(): boolean {
    this.#questions.update((questions) =>
      questions.map((question) => ({ ...question, isInValidAnswer: isUnanswered(question) })),
    );
    return !this.#questions().some(({ isInValidAnswer }) => isInValidAnswer);
  }

  /** The answered form as JSON text. */
  answers(): string {
    return JSON.stringify(this.#questions().map(this.#kind === 'client' ? toClientAnswer : toSignUpAnswer));
  }
}

function toSignUpAnswer(question: QuestionRecord): QuestionRecord {
  const values = question.values ?? [];
  if (isTicked(question)) {
    const checked = values.map(({ selected }) => Boolean(selected));
    return { ...question, checked, userData: tickedValues(question) } as QuestionRecord;
  }
  if (!isChosen(question)) return question;
  const chosen = values.filter(({ value }) => value === question.answers);
  return { ...question, userData: chosen.map(({ value }) => value) };
}

import { type Signal, type WritableSignal, signal } from '@angular/core';
import { newKey } from '@core/records/new-key';
import type { CommunicationPreferences } from './communication-preferences';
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

/** "client" for an existing client, "sign-up" for somebody who is registering. */
export type QuestionFormKind = 'client' | 'sign-up';

type Questions = readonly QuestionRecord[];

/** Everything that a client enters in the client form. */
export interface FormInput {
  readonly questions: Questions;
  /** Null if the form doesn't ask for them. */
  readonly preferences: CommunicationPreferences | null;
  /** PNG data URL, or "" until signed. */
  readonly signature: string;
}

export const NO_INPUT: FormInput = { questions: [], preferences: null, signature: '' };

/** Options for the `EditedForm` of a client form. */
export const inputOptions = {
  comparedValues: <T extends FormInput>({ questions, ...rest }: T) => [questions.map(toClientAnswer), rest],
  /** Keeps the answers to questions that the business still asks. */
  fit: <T extends FormInput>({ content }: { readonly content: T }, now: T): T => ({
    ...content,
    preferences: now.preferences && (content.preferences ?? now.preferences),
    questions: withAnswers(now.questions, content.questions),
  }),
};

const withAnswers = (asked: Questions, answered: Questions): Questions =>
  asked.map((question) => withAnswerOf(question, answerTo(question, answered)));

/** The questions of a client form with their answers. Show them with `app-question-list`. */
export class QuestionForm {
  readonly #kind: QuestionFormKind;
  readonly #questions: WritableSignal<Questions>;
  readonly questions: Signal<Questions>;
  /**
   * Lets the service tell whether a submission is a repeat of this form, or a form that somebody else
   * completed.
   */
  readonly key = newKey();

  constructor(kind: QuestionFormKind, questions: WritableSignal<Questions> = signal([])) {
    this.#kind = kind;
    this.#questions = questions;
    this.questions = questions.asReadonly();
  }

  /** Starts a new form with questions in the service's format. */
  prepare(definition: unknown): void {
    this.#questions.set(
      readQuestions(definition).map((question) => {
        const started = startQuestion(question, false);
        // Don't preselect an option in drop-downs, as a default isn't an answer.
        return question.type === 'select' ? { ...started, answers: '', noDefaultSelected: true } : started;
      }),
    );
  }

  /**
   * Updates the questions after the business has changed the form. Answers are kept, and missing ones are
   * marked.
   */
  renew(definition: unknown): void {
    const questions = parseQuestions(definition);
    const answered = this.#questions();
    this.prepare(questions);
    this.#questions.update((asked) => withAnswers(asked, answered));
    this.check();
  }

  change(place: number, question: QuestionRecord): void {
    const isInValidAnswer = question.isInValidAnswer && isUnanswered(question);
    this.#questions.update((questions) => questions.with(place, { ...question, isInValidAnswer }));
  }

  /** Marks required answers that are missing, and returns true if there are none. */
  check(): boolean {
    this.#questions.update((questions) =>
      questions.map((question) => ({ ...question, isInValidAnswer: isUnanswered(question) })),
    );
    return !this.#questions().some(({ isInValidAnswer }) => isInValidAnswer);
  }

  /** Returns the questions with their answers as JSON text. */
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

import { type QuestionRecord, parseQuestions } from './question';

/** The client form among the settings of the client area, as the service keeps it. */
export interface FormOptions {
  /** JSON text, or the list itself. */
  readonly quests_builder_data?: unknown;
  readonly quests_custom_data?: readonly FormExtra[] | null;
}

interface FormExtra {
  readonly type?: string;
  /** Markup. */
  readonly label?: string;
}

export interface FormDefinition {
  readonly questions: readonly QuestionRecord[];
  /** What stands over the signature; null when none is asked for. */
  readonly signature: string | null;
  /** What stands over the communication preferences; null when they aren't asked for. */
  readonly preferences: string | null;
}

/** What the business asks its clients. A form that can't be read throws: it is not an empty one. */
export function formDefinition(options: FormOptions | null | undefined): FormDefinition {
  const extras = Object.values(options?.quests_custom_data ?? {});
  const labelOf = (isSignature: boolean) => {
    const extra = extras.find(({ type }) => (type === 'digital_signature') === isSignature);
    return extra ? (extra.label ?? '') : null;
  };
  const questions = parseQuestions(options?.quests_builder_data);
  return { questions, signature: labelOf(true), preferences: labelOf(false) };
}

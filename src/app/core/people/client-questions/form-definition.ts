import { type QuestionRecord, parseQuestions } from './question';

/** The client form within the client area settings. */
export interface FormOptions {
  /** The questions, as JSON text or as a list. */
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
  /** The text above the signature, or null if the form has none. */
  readonly signature: string | null;
  /** The text above the communication preferences, or null if the form has none. */
  readonly preferences: string | null;
}

/**
 * Reads the client form from the settings. Throws if it is invalid, so that it isn't mistaken for an empty
 * form.
 */
export function formDefinition(options: FormOptions | null | undefined): FormDefinition {
  const extras = Object.values(options?.quests_custom_data ?? {});
  const labelOf = (isSignature: boolean) => {
    const extra = extras.find(({ type }) => (type === 'digital_signature') === isSignature);
    return extra ? (extra.label ?? '') : null;
  };
  const questions = parseQuestions(options?.quests_builder_data);
  return { questions, signature: labelOf(true), preferences: labelOf(false) };
}

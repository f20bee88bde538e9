import { type QuestionRecord, readQuestions } from '@core/people/client-questions/question';
import { toBoolean } from '@core/records/base-model-helpers';
import { readRecord } from '@core/records/read-record';

/** An additional field that a business requests when clients sign up. */
export interface SignupField {
  readonly key: string;
  readonly name: string;
  readonly mandatory: unknown;
  readonly type?: string;
  /** The client's input. */
  readonly values: string | null;
}

interface QuestionOptions {
  readonly quests_builder_data?: string | readonly QuestionRecord[] | null;
  readonly quests_enabled?: unknown;
  readonly exist_communication_preferences?: unknown;
  readonly exist_signature?: unknown;
  /** The text above the signature, such as what the client agrees to. */
  readonly signature_label?: string;
}

/** The form with which clients sign up for a business. */
export class ClientSignupDataModel {
  declare readonly custom_sign_up_fields?: Readonly<
    Record<string, Omit<SignupField, 'key' | 'values'>>
  > | null;
  declare readonly quests_options?: QuestionOptions | null;
  /** The business's locations, if there are several. */
  declare readonly related_accs?: readonly { readonly pt_id: string; readonly pt_name: string }[] | null;
  declare readonly terms_conditions_message?: string;
  declare readonly terms_conditions_options?: readonly string[] | null;

  constructor(data: object = {}) {
    readRecord(this, data);
  }

  get questions(): readonly QuestionRecord[] {
    return readQuestions(this.quests_options?.quests_builder_data);
  }

  get quests_enabled(): boolean {
    return toBoolean(this.quests_options?.quests_enabled);
  }

  get communication_preferences(): boolean {
    return toBoolean(this.quests_options?.exist_communication_preferences);
  }

  get signature(): boolean {
    return toBoolean(this.quests_options?.exist_signature);
  }

  get signupFields(): readonly SignupField[] {
    return Object.entries(this.custom_sign_up_fields ?? {}).map(([key, field]) => ({
      ...field,
      key,
      values: key === 'gender' ? 'Not applicable' : null,
    }));
  }
}

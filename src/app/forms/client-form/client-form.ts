import { computed, inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { LatestLoad } from '@core/data/latest-load';
import { OneRecord } from '@core/data/one-record';
import { payloadOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { EditedForm } from '@core/page/edited-form';
import { ClientAreaSettingsModel } from '@core/people/client-area-settings.model';
import { ClientAreaService } from '@core/people/client-area.service';
import { AnswersService } from '@core/people/client-questions/answers.service';
import { ClientAnswersService, type Submission } from '@core/people/client-questions/client-answers.service';
import {
  type CommunicationPreferences,
  readPreferences,
} from '@core/people/client-questions/communication-preferences';
import { type FormDefinition, formDefinition } from '@core/people/client-questions/form-definition';
import { type QuestionRecord, parseQuestions } from '@core/people/client-questions/question';
import { QuestionForm, NO_INPUT, inputOptions } from '@core/people/client-questions/question-form';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { fields } from '@core/records/fields';
import { markup } from '@core/records/markup';
import { merge } from '@core/records/merge';
import { isEqual } from '@core/records/objects';
import { ClientMessagingService } from '@app/messaging/client-messaging/client-messaging.service';

/** "given": answers were submitted. "off": the business has turned its form off. "open": the form can be filled in. */
type Stage = 'loading' | 'given' | 'off' | 'open' | 'filling';

interface Given {
  readonly questions: readonly QuestionRecord[];
  readonly date: string;
  readonly signature: { readonly label?: string; readonly picture?: string } | null;
}

/** The state of a page with a client's form. */
export class ClientForm {
  readonly #answers = inject(AnswersService);
  readonly #area = inject(ClientAreaService);
  readonly #loader = inject(LoaderService);
  readonly #messaging = inject(ClientMessagingService);
  readonly #requests = inject(ClientAnswersService);
  readonly #writes = inject(WriteService);

  constructor(private readonly leave: () => unknown) {}

  readonly clientId = signal('');
  readonly #latest = new LatestLoad();
  readonly stage = signal<Stage>('loading');
  readonly given = signal<Given | null>(null);
  readonly definition = signal<FormDefinition | null>(null);

  readonly edited = new EditedForm('client form', {
    ...inputOptions,
    opened: () => NO_INPUT,
    recordId: this.clientId,
    isReady: () => this.stage() === 'filling',
    save: () => this.save(),
  });
  readonly #input = fields(this.edited.form);
  readonly questions = new QuestionForm('client', this.#input.questions);
  readonly signature = this.#input.signature;
  readonly preferences = this.#input.preferences;
  /** The client's saved preferences. */
  readonly #stored = new OneRecord('communication preferences', () => this.#readPreferences());

  /** Read by `app-retry`. */
  readonly name = 'client form';
  readonly hasFailed = this.#latest.hasFailed;
  readonly refusal = this.#latest.refusal;
  readonly lists = [this, this.#stored];

  readonly #wasSubmitted = signal(false);
  readonly isUnsigned = computed(
    () => this.#wasSubmitted() && this.definition()?.signature != null && !this.signature(),
  );
  /** The error of the last attempt to save. It disappears once the input is corrected. */
  readonly error = computed(() => {
    if (this.isUnsigned()) return 'Digital signature is empty';
    const isMissing = this.questions.questions().some((question) => question.isInValidAnswer);
    return this.#wasSubmitted() && isMissing ? 'Please enter all fields' : '';
  });

  /** Call this whenever the page is entered. A form being filled in for the same client is kept. */
  async open(clientId: string): Promise<void> {
    const isSame = clientId === this.clientId();
    if (isSame && this.stage() === 'filling') return;
    if (!isSame) this.stage.set('loading');
    this.clientId.set(clientId);
    await this.load();
  }

  readonly load = (): Promise<void> =>
    this.#latest.run(this.#readForm(), ({ given, definition }) => {
      this.given.set(given);
      this.definition.set(definition);
      this.stage.set(given ? 'given' : definition ? 'open' : 'off');
    });

  /** Shows the form once its preferences have loaded, as they would move the signature under the user's finger. */
  async fillIn(): Promise<void> {
    const [id, definition] = [this.clientId(), this.definition()];
    if (!definition) return;
    this.edited.begin(NO_INPUT);
    this.questions.prepare(definition.questions);
    this.edited.begin(this.edited.form());
    this.#wasSubmitted.set(false);
    if (definition.preferences !== null) await this.#loader.during(this.#stored.renew);
    if (this.stage() !== 'open' || id !== this.clientId()) return;
    this.#latest.drop();
    this.stage.set('filling');
  }

  /** Saves the form, then leaves. If that fails, the input stays. */
  readonly save = async (): Promise<void> => {
    this.#wasSubmitted.set(true);
    if (!this.questions.check() || this.error()) return;
    const submission = {
      questions: this.questions,
      signature: this.signature(),
      preferences: this.#changedPreferences(),
      renew: () => this.#renew(),
    };
    // If the session ends with this request, it would be too late to store a draft.
    this.edited.storeDraft();
    if (!(await this.#answers.store(this.clientId(), submission))) return;
    this.edited.end();
    // Show the answers when the user returns.
    this.stage.set('loading');
    await this.leave();
  };

  async #renew(): Promise<void> {
    const before = this.definition();
    const definition = await this.#readDefinition();
    // The user may have left or started over while this was loading.
    if (!definition || this.stage() !== 'filling' || this.definition() !== before) return;
    this.questions.renew(definition.questions);
    this.definition.set(definition);
    if (definition.preferences !== null && before?.preferences === null) await this.#stored.renew();
  }

  async reset(clientName: string): Promise<void> {
    const id = this.clientId();
    const done = await this.#writes.runWrite({
      ask: {
        header: 'Reset Submission',
        message: markup`Warning: Are you sure you want to clear and reset ${clientName}'s submission/answers? They are not retrievable.`,
      },
      send: () => this.#requests.deleteAswersQuestions(id),
      rule: 'result',
      ok: 'Submission has been reset.',
    });
    if (!done || id !== this.clientId()) return;
    this.stage.set('loading');
    await this.load();
  }

  async #readForm() {
    const given = await this.#readGiven();
    return { given, definition: given ? null : await this.#readDefinition() };
  }

  async #readGiven(): Promise<Given | null> {
    const reply = await lastValueFrom(this.#requests.getAswersQuestions(this.clientId()));
    const { quests_builder_answer, quests_submittion_date, digital_signature } = payloadOf<Submission>(reply);
    if (!quests_builder_answer) return null;
    return {
      questions: parseQuestions(quests_builder_answer),
      date: format('dd MMMM, yyyy h:mm aaa', quests_submittion_date, DATE_TIME_PATTERN),
      signature: digital_signature
        ? { label: digital_signature.title, picture: digital_signature.signature }
        : null,
    };
  }

  /** Null if the business has turned its form off. */
  async #readDefinition(): Promise<FormDefinition | null> {
    const reply = await lastValueFrom(this.#area.getClientAreaSettings());
    const settings = new ClientAreaSettingsModel(payloadOf<object>(reply));
    return settings.quests_enabled ? formDefinition(settings.quests_builder_options) : null;
  }

  async #readPreferences(): Promise<CommunicationPreferences> {
    const reply = await lastValueFrom(this.#messaging.getCommunicationPreferences(this.clientId()));
    const preferences = readPreferences(payloadOf<object>(reply));
    this.edited.opened.update((opened) => ({ ...opened, preferences }));
    return preferences;
  }

  /** Null if no preference was changed here. Others may have changed elsewhere, and keep their latest value. */
  #changedPreferences(): CommunicationPreferences | null {
    const [stored, chosen] = [this.#stored.record(), this.preferences()];
    const before = this.edited.opened().preferences ?? stored;
    return stored && before && chosen && !isEqual(before, chosen) ? merge(before, chosen, stored).mine : null;
  }
}

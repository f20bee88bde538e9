/*
 * Edits a form made of questions, a signature and communication preferences, and two switches
 * stored apart from it. The form in `settings` is parsed into a definition, which becomes the
 * opened state of `edited`. Changes to questions stay in that local state until `#store` passes
 * them to the merge service, together with the opened and the latest stored version, and then
 * opens the saved record. The two switches skip this path: `turn` writes them directly and then
 * updates `settings`.
 */
import { Component, computed, inject, linkedSignal, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  addOutline,
  calculatorOutline,
  calendarOutline,
  checkboxOutline,
  checkmarkOutline,
  chevronExpandOutline,
  closeOutline,
  copyOutline,
  createOutline,
  documentTextOutline,
  ellipsisVertical,
  helpCircleOutline,
  listOutline,
  radioButtonOnOutline,
  readerOutline,
  removeOutline,
  swapVerticalOutline,
  textOutline,
  trashOutline,
} from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { MergeService } from '@core/data/merge.service';
import { payloadOf } from '@core/data/read-reply';
import { type Write, WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { ClientAreaSettingsModel } from '@core/people/client-area-settings.model';
import { ClientAreaService, type ClientFormSettings } from '@core/people/client-area.service';
import { readPreferences } from '@core/people/client-questions/communication-preferences';
import { type FormDefinition, formDefinition } from '@core/people/client-questions/form-definition';
import { PreferenceTableComponent } from '@core/people/client-questions/preference-table.component';
import { type QuestionRecord, startQuestion } from '@core/people/client-questions/question';
import { Question } from '@core/people/client-questions/question.component';
import { SafePipe } from '@core/pipes/safe.pipe';
import { fields } from '@core/records/fields';
import { moveItem } from '@core/records/move-item';
import { toBit } from '@core/records/numbers';
import { isEqual } from '@core/records/objects';
import { wordsOf } from '@core/records/show-markup';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { SwitchFieldComponent } from '@core/ui/field/switch-field.component';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { SortHandleComponent } from '@core/ui/sortable/sort-handle.component';
import { type Moved, SortableDirective } from '@core/ui/sortable/sortable.directive';
import { FormSetupModal } from '../question-editor/form-setup-modal.component';
import { SignupFormCustomModal } from '../sign-up-fields/signup-form-custom-modal.component';
import { type FormQuestion, QUESTION_TEMPLATES, copyQuestion, newQuestion, withIds } from './form-question';

// The question templates and menu actions refer to icons by name, such as "calculator-outline" for
// `calculatorOutline`. An icon for a new kind of question has to be registered too.
addIcons({
  addOutline,
  calculatorOutline,
  calendarOutline,
  checkboxOutline,
  checkmarkOutline,
  chevronExpandOutline,
  closeOutline,
  copyOutline,
  createOutline,
  documentTextOutline,
  ellipsisVertical,
  helpCircleOutline,
  listOutline,
  radioButtonOnOutline,
  readerOutline,
  removeOutline,
  swapVerticalOutline,
  textOutline,
  trashOutline,
});

type Switch = 'quests_enabled' | 'force_client_fill_questions';

const SAVED = 'Changes have been saved';
const SIGNATURE: QuestionRecord = { type: 'signature', label: 'Your signature (Sign below)' };

const NAMES = {
  formData: 'Questions',
  signature_label: 'Signature',
  need_add_communication_preferences: 'Communication preferences',
};

/**
 * Uses `||` so that an empty label also falls back to the default one.
 */
const labelOf = (definition: FormDefinition | null) => definition?.signature || SIGNATURE.label;
/**
 * Keeps the key with an undefined value. Both lists in `#readLatest` go through here, so their
 * questions have the same shape when compared.
 */
const withoutId = (question: unknown) => ({ ...(question as FormQuestion), id: undefined });

/**
 * Narrows the questions to those with an id, which `#edit` needs to find a question again.
 */
interface Setup extends ClientFormSettings {
  readonly formData: readonly FormQuestion[];
}

/**
 * Presence decides whether a part is on, not its content. A signature with an empty label still
 * counts as on and gets the default label. Without a definition both parts are off.
 */
const toSettings = (definition: FormDefinition | null, formData: Setup['formData']): Setup => ({
  formData,
  need_add_signature: toBit(definition?.signature != null),
  need_add_communication_preferences: toBit(definition?.preferences != null),
  signature_label: labelOf(definition),
});

/**
 * Edits the business's client form. Switches are saved at once. Questions are saved with the switches below them, or when
 * the host page calls `save`. `settings` is updated after a switch, so that the host page doesn't save old values.
 */
@Component({
  selector: 'app-form-setup',
  imports: [
    HelpTipDirective,
    IonIcon,
    PreferenceTableComponent,
    Question,
    SafePipe,
    SortHandleComponent,
    SortableDirective,
    SwitchFieldComponent,
  ],
  templateUrl: './form-setup.component.html',
  styleUrl: './form-setup.component.css',
})
export class FormSetup {
  readonly #alert = inject(AlertService);
  readonly #area = inject(ClientAreaService);
  readonly #menu = inject(ActionMenuService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);

  readonly settings = model<ClientAreaSettingsModel | null>(null);
  /** The questions last saved here, as the service returns them. */
  readonly #saved = signal<string | null>(null);
  /** Unchanged if the same form is loaded again, so that unsaved changes are kept. */
  readonly #stored = computed(() => this.settings()?.quests_builder_options, {
    // Compares content, as newly loaded settings can hold a new but equal object. The second test
    // covers a form that was saved here and then loaded: its text matches `#saved`, so the old
    // value is kept and `edited` isn't opened again over newer changes.
    equal: (a, b) =>
      JSON.stringify(a) === JSON.stringify(b) ||
      (this.#saved() !== null && b?.quests_builder_data === this.#saved()),
  });
  /** Null until the settings have loaded, and if the form can't be read. Saving would then overwrite it. */
  readonly #definition = computed(() => {
    const stored = this.#stored();
    // Without settings and with settings that hold no form, `#stored` is undefined in both cases.
    // Only the second goes on to be parsed.
    if (!this.#isLoaded()) return null;
    try {
      return formDefinition(stored);
    } catch {
      return null;
    }
  });
  readonly #isLoaded = computed(() => Boolean(this.settings()));
  readonly canSave = computed(() => Boolean(this.#definition()));
  /**
   * Tells the two reasons for a missing definition apart: here the settings are loaded, but
   * parsing them failed.
   */
  protected readonly isUnreadable = computed(() => this.#isLoaded() && !this.canSave());

  readonly edited = new EditedForm('client form', {
    // Without a definition this gives an empty form, which `isReady` reports as not ready.
    // Questions stored without an id get one from the current time, so opening them again can
    // change their ids.
    opened: () => toSettings(this.#definition(), withIds(this.#definition()?.questions ?? [])),
    recordId: () => 'setup',
    isReady: () => this.canSave(),
    save: () => this.save(),
  });
  readonly setup = fields(this.edited.form);
  readonly questions = this.setup.formData;
  /**
   * Shaped like a question, so that `editSignature` can use the same modal as the questions.
   */
  protected readonly signatureField = computed(() => ({ ...SIGNATURE, label: this.setup.signature_label() }));
  protected readonly enableReorder = signal(false);
  /** The questions with a preview of what clients see. */
  protected readonly shown = computed(() =>
    this.questions().map((question) => ({ question, preview: startQuestion(question, false) })),
  );
  protected readonly allTicked = readPreferences();

  /**
   * A local copy, so that a switch can move before the service has answered. It is derived again
   * whenever `settings` changes.
   */
  readonly #switches = linkedSignal(() => ({
    quests_enabled: Boolean(this.settings()?.quests_enabled),
    force_client_fill_questions: Boolean(this.settings()?.force_client_fill_questions),
  }));
  protected readonly isEnabled = computed(() => this.#switches().quests_enabled);
  protected readonly isForced = computed(() => this.#switches().force_client_fill_questions);

  /** Saves the questions and the settings below them. Resolves to false if that failed. */
  async save(ok = SAVED): Promise<boolean> {
    return this.#store(this.questions(), { ok });
  }

  /**
   * Moves the switch first and saves after that. If the save fails, the positions from before are
   * put back.
   */
  protected async turn(name: Switch, isOn: boolean): Promise<void> {
    const before = this.#switches();
    this.#switches.set({ ...before, [name]: isOn });
    const saved = await this.#writes.runWrite({
      send: () => this.#area.saveMyWebsiteSettings(name, toBit(isOn)),
      rule: 'result',
      ok: SAVED,
    });
    // Creates a new model, because a signal doesn't notify its readers if it is given the same
    // object.
    if (saved) this.settings.update((settings) => new ClientAreaSettingsModel({ ...settings, [name]: isOn }));
    else this.#switches.set(before);
  }

  /**
   * Saves the whole form, so unsaved changes to the questions are sent along with the switch.
   */
  protected async turnExtra(
    extra: 'need_add_signature' | 'need_add_communication_preferences',
    isOn: boolean,
  ): Promise<void> {
    // Has to come before `save`, which reads the value from the form. After a failed save only
    // this switch is turned back, and edited questions stay as they are.
    this.setup[extra].set(toBit(isOn));
    if (!(await this.save())) this.setup[extra].set(toBit(!isOn));
  }

  /**
   * Sends an empty list instead of clearing the questions locally. They change on screen when
   * `#store` opens the saved record, so a failed save leaves them in place. The signature and
   * preferences are sent as they stand in the form.
   */
  protected async reset(): Promise<void> {
    const ask = { header: 'Clear All Fields!', message: 'Are you sure you want to clear all fields?' };
    await this.#store([], { ask, ok: SAVED });
  }

  protected add(): void {
    const actions = QUESTION_TEMPLATES.map((template) => ({
      text: template.title,
      icon: template.icon,
      // Uses the list at the moment of the tap, not the one from when the menu opened, so that the
      // new id is higher than all ids in it.
      act: () => this.questions.update((questions) => [...questions, newQuestion(template, questions)]),
    }));
    const cancel = { text: 'Cancel', icon: 'close-outline', act: () => undefined };
    void this.#menu.open('Add Question', [...actions, cancel]);
  }

  protected openActions(question: FormQuestion): void {
    void this.#menu.open(wordsOf(question.label), [
      { text: 'Duplicate', icon: 'copy-outline', act: () => this.#duplicate(question) },
      { text: 'Edit', icon: 'create-outline', act: () => this.#edit(question) },
      { text: 'Delete', icon: 'trash-outline', isDanger: true, act: () => this.#delete(question) },
    ]);
  }

  protected order({ from, to }: Moved): void {
    this.questions.update((questions) => moveItem(questions, from, to));
  }

  /**
   * Takes only the label from the result. It stays in the local form until the form is saved.
   */
  protected async editSignature(): Promise<void> {
    const change = await this.#modal.openModal(FormSetupModal, { field: this.signatureField() });
    if (change) this.setup.signature_label.set(change.label);
  }

  protected openSignUpFields(): void {
    void this.#modal.openModal(SignupFormCustomModal);
  }

  async #edit(question: FormQuestion): Promise<void> {
    const change = await this.#modal.openModal(FormSetupModal, { field: question });
    if (!change) return;
    // Looks for the id and not the object, so the question is still found if it was replaced while
    // the modal was open. Fields missing from the change keep their value.
    this.questions.update((questions) =>
      questions.map((other) =>
        other.id === question.id ? ({ ...other, ...change } as FormQuestion) : other,
      ),
    );
  }

  /** Inserts the copy above the question. */
  #duplicate(question: FormQuestion): void {
    // The question must be the object from the list, as `indexOf` compares by identity. Copying
    // the second of three questions gives index 1, so the copy becomes the second and the original
    // the third.
    this.questions.update((questions) =>
      questions.toSpliced(questions.indexOf(question), 0, copyQuestion(question, questions)),
    );
  }

  async #delete(question: FormQuestion): Promise<void> {
    const answer = await this.#alert.ask({ message: 'Are you sure you want to remove this tickbox?' });
    if (answer !== 'yes') return;
    // Removes the question from the local form. The stored form keeps it until the next save.
    this.questions.update((questions) => questions.filter((other) => other !== question));
  }

  /**
   * Shared by `save` and `reset`, which differ in the questions and messages they pass. The merge
   * gets three versions: `opened` from before the edits, `typed` with them, and the stored one
   * through `read`. `write` is spread first, so it can't replace the fields below it.
   */
  async #store(formData: readonly FormQuestion[], write: Partial<Write>): Promise<boolean> {
    const saved = await this.#merges.save({
      ...write,
      form: this.edited,
      opened: this.edited.opened(),
      typed: { ...this.edited.form(), formData },
      read: () => this.#readLatest(),
      send: (latest) => this.#area.saveClientFormSettings(latest),
      rule: 'result',
      names: NAMES,
    });
    // Leaves the opened state and the edits untouched, so that the user can try again.
    if (!saved) return false;
    // Includes what others have changed.
    this.edited.begin(saved.record);
    // Kept as text, because `#stored` compares it with the text of a loaded form.
    this.#saved.set(JSON.stringify(saved.record.formData));
    return true;
  }

  /**
   * Asks the service instead of using `settings`, which may be out of date. Unlike `#definition`,
   * it doesn't catch a parsing error: it rejects, so an unreadable form isn't passed to the merge
   * as an empty one.
   */
  async #readLatest(): Promise<Setup> {
    const reply = await lastValueFrom(this.#area.getClientAreaSettings());
    const settings = new ClientAreaSettingsModel(payloadOf<object>(reply));
    const definition = formDefinition(settings.quests_builder_options);
    const { formData } = this.edited.opened();
    // Questions without an id get a new one whenever they are loaded, so compare them without ids.
    const latest = withIds(definition.questions);
    // Returns the opened list itself if the content is equal, so that its ids match too. Otherwise
    // a question opened with the id 1000 and now loaded with 5000 would look as if someone else
    // had changed it.
    return toSettings(
      definition,
      isEqual(latest.map(withoutId), formData.map(withoutId)) ? formData : latest,
    );
  }
}

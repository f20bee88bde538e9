/*
 * Edits one question in a modal and returns the change when it is dismissed. The form builder
 * holds the values of the fields, while signals derived from `field` hold the options and the
 * preselected one. `#edited` joins them into a change, and comparing it with `#opened` shows
 * whether leaving would lose anything.
 */
import { Component, computed, inject, input, linkedSignal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline, closeOutline } from 'ionicons/icons';
import { AlertService } from '@core/feedback/alert.service';
import { injectModal } from '@core/feedback/modal.service';
import { SAVE_CHANGES } from '@core/feedback/save-changes';
import { type QuestionRecord, isChosen } from '@core/people/client-questions/question';
import { isEqual } from '@core/records/objects';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { DynamicFormBuilder } from '../dynamic-form/dynamic-form-builder.component';
import {
  type EditedOption,
  type QuestionChange,
  preselectedOption,
  editFields,
  hasOptions,
  toChange,
  toOptions,
  withNewOption,
} from './question-edit';

addIcons({ addOutline, closeOutline });

/** Edits a question of the client form, or the label of the signature. Returns the changes without applying them. */
@Component({
  selector: 'app-form-setup-modal',
  imports: [DynamicFormBuilder, FormsModule, IonIcon, ModalFrameComponent, SaveFooterComponent],
  templateUrl: './form-setup-modal.component.html',
  styleUrl: './form-setup-modal.component.css',
})
export class FormSetupModal {
  readonly #alert = inject(AlertService);
  readonly handle = injectModal<QuestionChange>();
  readonly field = input<QuestionRecord>({});

  protected readonly fields = computed(() => editFields(this.field()));
  protected readonly hasOptions = computed(() => hasOptions(this.field()));
  protected readonly isSingle = computed(() => isChosen(this.field()));
  /**
   * A writable copy that starts afresh if `field` changes.
   */
  protected readonly options = linkedSignal(() => toOptions(this.field()));
  protected readonly chosen = linkedSignal(() => preselectedOption(this.field()));
  protected readonly builder = viewChild.required(DynamicFormBuilder);
  /**
   * Built with `toChange` just like `#edited`, so that both have the same shape and an untouched
   * question counts as unchanged.
   */
  readonly #opened = computed(() => {
    const values = Object.fromEntries(this.fields().map(({ name, value }) => [name, value]));
    return toChange(this.field(), values, toOptions(this.field()), preselectedOption(this.field()));
  });

  /**
   * With a single choice the new value replaces the old one. Otherwise each option keeps its own
   * flag.
   */
  protected choose({ value }: EditedOption, isOn: boolean): void {
    if (this.isSingle()) this.chosen.set(value);
    else this.#change(value, { selected: isOn });
  }

  /**
   * Leaves `value` alone, as it identifies the option here and in `chosen`.
   */
  protected write({ value }: EditedOption, text: string): void {
    this.#change(value, { text });
  }

  protected add(): void {
    this.options.update(withNewOption);
  }

  protected remove({ value }: EditedOption): void {
    this.options.update((options) => options.filter((other) => other.value !== value));
    // Otherwise the change would still name the removed option as the preselected one.
    if (this.chosen() === value) this.chosen.set('');
  }

  protected readonly save = (): void => {
    void this.handle.dismiss(this.#edited(), 'save');
  };

  protected readonly mayLeave = async (): Promise<boolean> => {
    if (isEqual(this.#edited(), this.#opened())) return true;
    const answer = await this.#alert.ask(SAVE_CHANGES);
    if (answer === 'yes') this.save();
    // After "yes" this is false, because `save` has already dismissed the modal with the change.
    // Only "no" lets the user leave without it.
    return answer === 'no';
  };

  #edited(): QuestionChange {
    const values = this.builder().values as QuestionRecord;
    return toChange(this.field(), values, this.options(), this.chosen());
  }

  #change(value: string, change: Partial<EditedOption>): void {
    this.options.update((options) =>
      options.map((option) => (option.value === value ? { ...option, ...change } : option)),
    );
  }
}

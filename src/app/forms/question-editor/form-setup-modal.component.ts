import { Component, computed, input, linkedSignal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline, closeOutline } from 'ionicons/icons';
import { injectModal } from '@core/feedback/modal.service';
import { type QuestionRecord, isChosen } from '@core/people/client-questions/question';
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
  readonly handle = injectModal<QuestionChange>();
  readonly field = input<QuestionRecord>({});

  protected readonly fields = computed(() => editFields(this.field()));
  protected readonly hasOptions = computed(() => hasOptions(this.field()));
  protected readonly isSingle = computed(() => isChosen(this.field()));
  protected readonly options = linkedSignal(() => toOptions(this.field()));
  protected readonly chosen = linkedSignal(() => preselectedOption(this.field()));
  protected readonly builder = viewChild.required(DynamicFormBuilder);

  protected choose({ value }: EditedOption, isOn: boolean): void {
    if (this.isSingle()) this.chosen.set(value);
    else this.#change(value, { selected: isOn });
  }

  protected write({ value }: EditedOption, text: string): void {
    this.#change(value, { text });
  }

  protected add(): void {
    this.options.update(withNewOption);
  }

  protected remove({ value }: EditedOption): void {
    this.options.update((options) => options.filter((other) => other.value !== value));
    if (this.chosen() === value) this.chosen.set('');
  }

  protected readonly save = (): void => {
    const values = this.builder().values as QuestionRecord;
    void this.handle.dismiss(toChange(this.field(), values, this.options(), this.chosen()), 'save');
  };

  #change(value: string, change: Partial<EditedOption>): void {
    this.options.update((options) =>
      options.map((option) => (option.value === value ? { ...option, ...change } : option)),
    );
  }
}

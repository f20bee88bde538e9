/*
 * Edits one category and closes with `isUpdate` after a successful save or removal. The opener
 * passes in the list and the category. `record` follows what is typed, while `initialValue`
 * remains the version that was opened, and saving needs both. Removal first loads where the
 * category is used, then asks, then sends the request. The label in `open` decides which colour
 * picker is shown, so at most one is open at a time.
 */
import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { trashOutline } from 'ionicons/icons';
import { MergeService } from '@core/data/merge.service';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { injectModal } from '@core/feedback/modal.service';
import { fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { EventCategoryModel } from '@app/events/event-category.model';
import { ColorPicker } from '../color-picker/color-picker.component';
import { ColorSampleComponent } from './color-sample.component';
import type { ReferenceList } from './reference-lists';

addIcons({ trashOutline });

/** Edits the name and colours of a session or class category. It stays open if saving fails. */
@Component({
  selector: 'app-category-modal',
  imports: [ColorPicker, ColorSampleComponent, FORM, IonIcon, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame [title]="initialValue().is_class ? 'Class Categories' : 'Session Categories'">
      <button slot="end" type="button" class="bar-button" aria-label="Remove" (click)="remove()">
        <ion-icon name="trash-outline" />
      </button>
      <app-field label="Name">
        <input type="text" maxlength="255" autocomplete="off" [(ngModel)]="category.name" />
        <app-color-sample [category]="record()" />
      </app-field>
      @for (color of colors; track color.label) {
        <app-field [label]="color.label" [isShort]="true">
          <button
            type="button"
            class="color"
            [attr.aria-label]="color.label"
            [attr.aria-expanded]="open() === color.label"
            [style.background]="color.value() || color.otherwise"
            (click)="open.set(open() === color.label ? '' : color.label)"
          ></button>
        </app-field>
        @if (open() === color.label) {
          <app-color-picker
            [label]="color.label"
            [canClose]="true"
            [chosen]="color.value() || color.otherwise"
            (colorChange)="color.value.set($event)"
            (close)="open.set('')"
          />
        }
      }
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
  styles: `
    .color {
      width: 44px;
      height: 28px;
      border: 1px solid var(--line);
      border-radius: 8px;
    }
  `,
})
export class CategoryModal {
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly isUpdate: true }>();
  readonly list = input.required<ReferenceList<EventCategoryModel>>();
  readonly initialValue = input.required<EventCategoryModel>();

  /**
   * Starts from the opened category, and starts again from the new one if the input changes.
   */
  protected readonly record = linkedSignal(() => this.initialValue());
  protected readonly category = fields(this.record);
  /** The colour whose picker is open, if any. */
  protected readonly open = signal('');
  /**
   * `otherwise` is only displayed while the category has no colour of its own. It isn't written to
   * the record, so an untouched colour stays unset.
   */
  protected readonly colors = [
    {
      label: 'Background color',
      value: this.category.color,
      otherwise: EventCategoryModel.DEFAULT_COLOR,
    },
    {
      label: 'Text color',
      value: this.category.color_text,
      otherwise: EventCategoryModel.DEFAULT_COLOR_TEXT,
    },
  ];

  /**
   * An arrow function, because the footer receives it as a value and calls it without this
   * component as `this`.
   */
  protected readonly save = async (): Promise<void> => {
    const saved = await this.#merges.save({
      opened: this.initialValue(),
      typed: this.record(),
      // Reads the stored version at the time of saving. Together with the opened and the typed
      // version, it allows changes made elsewhere in the meantime to be told apart from the user's
      // own.
      read: () => this.list().find(this.initialValue()),
      // Sends the category that the merge service hands over, which may differ from the typed one.
      send: (category) => this.list().source.save(category),
      names: { color: 'Background color', color_text: 'Text color' },
      ok: 'Your changes have been saved',
      refused: this.list().texts.unsaved,
    });
    // Without a result, the modal stays open and the input is kept.
    if (saved) await this.handle.dismiss({ isUpdate: true });
  };

  protected async remove(): Promise<void> {
    const { source, texts } = this.list();
    // The question is built from freshly loaded entries, so this takes a request that can fail. A
    // null then ends the removal before anything is asked or sent.
    const ask = await this.#loader.duringVisit(() => this.list().removalQuestion(this.initialValue()));
    if (!ask) return;
    const removed = await this.#writes.runWrite({
      ask,
      // Passed as a function, so the request isn't created before `runWrite` calls it.
      send: () => source.remove(this.initialValue()),
      rule: 'payload',
      refused: texts.unremoved,
    });
    if (removed) await this.handle.dismiss({ isUpdate: true });
  }
}

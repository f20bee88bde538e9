/*
 * Edits one custom field through the two-way `field` model. The value is bound directly, while the
 * label goes through a draft. `newLabel` is both that draft and the switch between the two views
 * of the template, so typing a name doesn't touch the field until `rename` runs. Removal is only
 * announced, and the parent has to carry it out.
 */
import { Component, model, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline, createOutline, trashOutline } from 'ionicons/icons';
import type { ClientCustomField } from '@core/people/client.model';
import { fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';

// The template refers to these icons by name, so they have to be registered first.
addIcons({ checkmarkOutline, createOutline, trashOutline });

/** A custom field: this client's value, and the label, which is shared by all clients. */
@Component({
  selector: 'app-client-custom-field',
  imports: [FORM, IonIcon],
  template: `
    <app-field>
      @if (newLabel() === null) {
        <span slot="label" [plain]="field().label"></span>
      } @else {
        <input slot="label" type="text" aria-label="Field name" maxlength="255" [(ngModel)]="newLabel" />
      }
      <input type="text" autocomplete="off" [attr.aria-label]="field().label" [(ngModel)]="fields.value" />
      @if (newLabel() === null) {
        <button
          type="button"
          class="icon-button"
          aria-label="Rename"
          (click)="newLabel.set(field().label ?? '')"
        >
          <ion-icon name="create-outline" />
        </button>
      } @else {
        <button type="button" class="icon-button rename" aria-label="Done renaming" (click)="rename()">
          <ion-icon name="checkmark-outline" />
        </button>
      }
      <button type="button" class="icon-button" aria-label="Remove" (click)="remove.emit()">
        <ion-icon name="trash-outline" />
      </button>
    </app-field>
  `,
  styles: `
    [slot='label'] {
      display: block;
    }

    input[slot='label'] {
      width: calc(100% - 96px);
      border-bottom: 2px solid var(--brand-ink);
      color: var(--text);
      font: 700 13px/18px var(--ion-font-family);
    }

    .rename {
      color: var(--brand-ink);
    }
  `,
})
export class ClientCustomFieldComponent {
  readonly field = model.required<ClientCustomField>();
  readonly remove = output<void>();
  /**
   * Signals for the single properties of the model. The template binds `value`, and `rename` sets
   * `label`.
   */
  protected readonly fields = fields(this.field);
  /** The new label while renaming, otherwise null. */
  protected readonly newLabel = signal<string | null>(null);

  /**
   * Accepts the draft as it is, even if it is empty.
   */
  protected rename(): void {
    this.fields.label.set(this.newLabel() ?? '');
    // Has to come after the label is set: with null here first, the field would get '' as its
    // label. It also brings back the plain view.
    this.newLabel.set(null);
  }
}

import { Component, model, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline, createOutline, trashOutline } from 'ionicons/icons';
import type { ClientCustomField } from '@core/people/client.model';
import { fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';

addIcons({ checkmarkOutline, createOutline, trashOutline });

/** A field that the business has added: the client's answer, and its label, which can be changed and is the same for all. */
@Component({
  selector: 'app-client-custom-field',
  imports: [FORM, IonIcon],
  template: `
    <app-field>
      @if (name() === null) {
        <span slot="label" [plain]="field().label"></span>
      } @else {
        <input slot="label" type="text" aria-label="Name of the field" maxlength="255" [(ngModel)]="name" />
      }
      <input type="text" autocomplete="off" [attr.aria-label]="field().label" [(ngModel)]="fields.value" />
      @if (name() === null) {
        <button type="button" class="sign-button" aria-label="Rename" (click)="name.set(field().label ?? '')">
          <ion-icon name="create-outline" />
        </button>
      } @else {
        <button type="button" class="sign-button rename" aria-label="Keep name" (click)="rename()">
          <ion-icon name="checkmark-outline" />
        </button>
      }
      <button type="button" class="sign-button" aria-label="Remove" (click)="remove.emit()">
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
  protected readonly fields = fields(this.field);
  /** What is typed as its new label; null while that isn't being changed. */
  protected readonly name = signal<string | null>(null);

  protected rename(): void {
    this.fields.label.set(this.name() ?? '');
    this.name.set(null);
  }
}

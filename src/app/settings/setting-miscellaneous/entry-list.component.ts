/*
 * Draws the entries of a reference list as buttons and leaves the reaction to the parent. A click
 * on a row emits its entry through `choose`, and the button at the top emits `add`. The retry
 * element watches the same `entries` that supply the rows. With `sign`, the parent can add its own
 * content after each name, and that template receives the entry as its implicit value.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, type TemplateRef, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { RetryComponent } from '@core/ui/retry/retry.component';
import type { Entry, ReferenceList } from './reference-lists';

addIcons({ addOutline });

/** Lists the entries of a reference list, with a button for adding one. */
@Component({
  selector: 'app-entry-list',
  imports: [IonIcon, NgTemplateOutlet, PlainDirective, RetryComponent],
  template: `
    <button type="button" class="add" (click)="add.emit()">
      <ion-icon name="add-outline" />{{ list().texts.add }}
    </button>
    <app-retry [lists]="[list().entries]" />
    @for (entry of list().entries.rows(); track entry.id) {
      <button type="button" (click)="choose.emit(entry)">
        <span [plain]="entry.name"></span>
        <ng-container [ngTemplateOutlet]="sign()" [ngTemplateOutletContext]="{ $implicit: entry }" />
      </button>
    }
  `,
  styles: `
    button {
      display: flex;
      align-items: center;
      gap: 12px;
      width: 100%;
      min-height: 44px;
      padding: 6px var(--side);
      font: 400 16px/21px var(--ion-font-family);
      text-align: left;
    }

    span {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }

    .add {
      gap: 8px;
      color: var(--brand-ink);
      font-weight: 700;
    }

    ion-icon {
      flex: none;
      font-size: 18px;
    }
  `,
  host: { class: 'with-add' },
})
export class EntryListComponent<T extends Entry> {
  /**
   * Supplies both the rows and the text of the add button. Rows are tracked by ID, so a renamed
   * entry keeps its button.
   */
  readonly list = input.required<ReferenceList<T>>();
  /** Shown after each name. */
  readonly sign = input<TemplateRef<{ $implicit: T }> | null>(null);
  readonly choose = output<T>();
  /**
   * Carries no value, because the new entry doesn't exist yet. `ReferenceList.named` can build it
   * from a name.
   */
  readonly add = output();
}

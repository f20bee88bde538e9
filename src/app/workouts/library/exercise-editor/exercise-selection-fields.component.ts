/*
 * Shows a searchable checklist in a modal and hands the ticked options back to the opener. The
 * opener passes in the options and the current choice. `SelectionList` then holds the ticks, which
 * the template reads and toggles, and the new choice travels back in the dismissal result.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { SelectionList } from '@core/data/selection-list';
import { injectModal } from '@core/feedback/modal.service';
import { SelectionFrameComponent } from '@core/ui/selection-frame/selection-frame.component';

addIcons({ checkmarkOutline });

/** Lets the user choose options of an exercise, such as its muscles. */
@Component({
  selector: 'app-exercise-selection-fields-modal',
  imports: [IonIcon, SelectionFrameComponent],
  template: `
    <app-selection-frame
      [title]="title()"
      placeholder="Enter search text"
      notice="No options found"
      [list]="list"
      [back]="leave"
    >
      <button slot="end" type="button" class="bar-button" aria-label="Done" (click)="leave()">
        <ion-icon name="checkmark-outline" />
      </button>
      @for (option of list.shown(); track option) {
        <label class="row plain">
          <span class="row-body"
            ><span class="row-title">{{ option }}</span></span
          >
          <input type="checkbox" [checked]="list.isChosen(option)" (change)="list.toggle(option)" />
        </label>
      }
    </app-selection-frame>
  `,
})
export class ExerciseSelectionFieldsModal {
  readonly handle = injectModal<{ readonly dismissed: true; readonly selectedOptions: readonly string[] }>();
  readonly title = input('');
  readonly options = input<readonly string[]>([]);
  readonly selectedOptions = input<readonly string[]>([]);

  /**
   * Comes after the inputs because `all` takes the `options` signal while the fields are
   * initialised. An option's text is also its id, so equal texts can't be told apart.
   */
  protected readonly list = new SelectionList<string>({
    all: this.options,
    idOf: (option) => option,
    textOf: (option) => option,
    chosen: computed(() => this.selectedOptions()),
  });

  /**
   * Back and Done both end here, so going back keeps the ticks too. The frame receives this
   * without its object, so it must stay an arrow function to keep `this`.
   */
  protected readonly leave = (): unknown =>
    this.handle.dismiss({ dismissed: true, selectedOptions: this.list.chosenIds });
}

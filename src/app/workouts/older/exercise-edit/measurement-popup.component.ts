/*
 * Offers a list of measurements as radio buttons and closes with the one that is marked. A click
 * only moves the mark; the result leaves through the OK button. Cancelling closes without a
 * result, which the exercise editor takes as no change.
 */
import { Component, computed, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { injectModal } from '@core/feedback/modal.service';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';

addIcons({ checkmarkOutline });

/** Lets the trainer choose the measurement of a column. */
@Component({
  selector: 'app-exercise-measurement-selection-popup',
  imports: [IonIcon, PopupFrameComponent],
  template: `
    <app-popup-frame title="Change to" [answers]="answers()">
      <div role="radiogroup" aria-label="Measurement">
        @for (name of measurements(); track name) {
          <button
            type="button"
            class="row plain"
            role="radio"
            [attr.aria-checked]="name === marked()"
            (click)="marked.set(name)"
          >
            <span class="name">{{ name }}</span>
            @if (name === marked()) {
              <ion-icon name="checkmark-outline" />
            }
          </button>
        }
      </div>
    </app-popup-frame>
  `,
  styles: `
    .row.plain {
      --row-edge: 0px;
      min-height: 48px;
      padding-inline: 0;
    }

    .name {
      flex: 1;
    }

    .row[aria-checked='true'] {
      color: var(--brand-ink);
      font-weight: 700;
    }

    ion-icon {
      flex: none;
      font-size: 22px;
    }
  `,
})
export class ExerciseMeasurementSelectionPopup {
  readonly handle = injectModal<{ readonly measurement: string }>();
  readonly measurements = input<readonly string[]>([]);

  /**
   * The first measurement is marked from the start, so OK works without a click. A new list of
   * measurements resets the mark, and an empty list leaves it undefined.
   */
  protected readonly marked = linkedSignal(() => this.measurements().at(0));
  protected readonly answers = computed<readonly PopupAnswer[]>(() => [
    { text: 'Cancel', act: () => this.handle.dismiss() },
    { text: 'OK', act: () => this.choose(), isMain: true },
  ]);

  protected choose(): Promise<boolean> {
    // With nothing to mark, OK ends like Cancel, so the opener never receives a result without a
    // measurement.
    const measurement = this.marked();
    return this.handle.dismiss(measurement === undefined ? undefined : { measurement });
  }
}

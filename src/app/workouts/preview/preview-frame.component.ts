/*
 * Draws the common surroundings of a plan preview, so that each kind of plan only has to render
 * its own content. It keeps no state: what it shows comes from the preview instance passed to it.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  calendarOutline,
  checkmarkCircle,
  closeCircleOutline,
  createOutline,
  ellipsisVertical,
  trendingUpOutline,
} from 'ionicons/icons';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { PlanPreview } from './plan-preview';

// Runs once when the module loads. Icons are registered under their names for the whole app, so a
// name used in the template has to be in this list or registered elsewhere.
addIcons({
  calendarOutline,
  checkmarkCircle,
  closeCircleOutline,
  createOutline,
  ellipsisVertical,
  trendingUpOutline,
});

/** The frame of a `PlanPreview`: buttons, name, category and when it was completed. */
@Component({
  selector: 'app-preview-frame',
  imports: [DateTimePipe, IonIcon, ModalFrameComponent, PlainDirective, RetryComponent, SaveFooterComponent],
  templateUrl: './preview-frame.component.html',
  styles: `
    :host {
      display: contents;
    }

    header {
      padding: 20px var(--side) 8px;
    }

    h1 {
      font: 900 24px/30px var(--ion-font-family);
      overflow-wrap: anywhere;
    }

    .done {
      margin-bottom: 6px;
      font-weight: 700;
    }

    .done.missed {
      color: var(--text-2);
    }
  `,
})
export class PreviewFrameComponent {
  /**
   * Takes the instance itself, not copied values, so its signals stay live here. The `object` type
   * accepts a preview whatever its exercise type is.
   */
  readonly preview = input.required<PlanPreview<object>>();
  /** Defaults to the plan's name. */
  readonly title = input('');
}

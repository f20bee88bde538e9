import { Component, input, linkedSignal } from '@angular/core';
import { RepeatTypes } from '@core/constants/repeat-types';
import { injectModal } from '@core/feedback/modal.service';
import { WeekDaysComponent } from '@core/ui/controls/week-days.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';

/**
 * Lets the trainer choose weekdays for a plan. Returns them to the caller without saving, Monday ("1") first.
 */
@Component({
  selector: 'app-assign-days-modal',
  imports: [ModalFrameComponent, SaveFooterComponent, WeekDaysComponent],
  template: `
    <app-modal-frame title="Assigned Days">
      <app-week-days label="Choose which days of the week (optional)" [isRow]="true" [(chosen)]="days" />
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class AssignDaysModal {
  readonly handle = injectModal<{ readonly assignedDays: readonly string[] }>();

  readonly assignedDays = input<readonly string[] | null>();
  protected readonly days = linkedSignal((): readonly string[] => {
    const days: unknown = this.assignedDays();
    return Object.keys(RepeatTypes.WEEK_COLS).filter((day) => Array.isArray(days) && days.includes(day));
  });

  protected readonly save = (): unknown => this.handle.dismiss({ assignedDays: this.days() });
}

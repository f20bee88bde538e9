import { Component, computed, input, signal } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { SwitchFieldComponent } from '@core/ui/field/switch-field.component';
import { PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import type { QzPlan } from '../plan-form';

/** Asks before a client's own copy of a plan is changed, and whether the later ones of its series change too. */
@Component({
  selector: 'app-update-recurring-workout',
  imports: [PopupFrameComponent, SwitchFieldComponent],
  template: `
    <app-popup-frame title="Update confirmation" [answers]="answers" [close]="back">
      <p>Are you sure you want to update this workout for {{ client().first }} {{ client().last }}?</p>
      @if (isSeries()) {
        <app-switch-field
          label="Also update the related future recurring workout plan assignments"
          [(isOn)]="isRecurring"
        />
      }
    </app-popup-frame>
  `,
  styles: `
    p {
      margin: 0;
      line-height: 22px;
      overflow-wrap: anywhere;
    }
  `,
})
export class UpdateRecurringWorkout {
  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly isConfirm?: true;
    readonly isRecurring: boolean;
  }>();
  readonly workout = input<QzPlan>({});
  readonly client = input<Pick<ClientModel, 'first' | 'last'>>({});

  protected readonly isRecurring = signal(false);
  protected readonly isSeries = computed(() => {
    const { is_recurring, assigned_date } = this.workout();
    return Boolean(Number(is_recurring) && assigned_date);
  });
  protected readonly back = () => this.#answer();
  protected readonly answers = [
    { text: 'Back', act: this.back },
    { text: 'Update', act: () => this.#answer({ isConfirm: true }), isMain: true },
  ];

  #answer(answer: { readonly isConfirm?: true } = {}): Promise<boolean> {
    return this.handle.dismiss({ dismissed: true, ...answer, isRecurring: this.isRecurring() });
  }
}

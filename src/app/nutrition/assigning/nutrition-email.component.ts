/*
 * Combines a switch with a note that depends on the chosen clients. The state of the switch
 * belongs to the parent through a two-way binding, and the note follows the client list by itself.
 */
import { Component, computed, input, model } from '@angular/core';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SwitchFieldComponent } from '@core/ui/field/switch-field.component';
import { noAddressText } from '@app/workouts/assigning/plan-email/plan-email';

/** A switch to email the plan to the clients. Lists those without an email address. */
@Component({
  selector: 'app-nutrition-email',
  imports: [PlainDirective, SwitchFieldComponent],
  template: `
    <app-switch-field label="Email client a PDF of the nutrition plan" [(isOn)]="isOn" />
    @if (isOn() && noAddress()) {
      <p class="note" role="status" [plain]="noAddress()"></p>
    }
  `,
  styles: `
    .note {
      margin: 12px var(--side);
    }
  `,
})
export class NutritionEmailComponent {
  readonly isOn = model.required<boolean>();
  readonly clients = input.required<readonly ClientModel[]>();
  /**
   * Follows each change of the list. The template asks for it only while the switch is on, and an
   * empty text shows no note.
   */
  protected readonly noAddress = computed(() => noAddressText(this.clients()));
}

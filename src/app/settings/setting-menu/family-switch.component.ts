/*
 * Shows the user's name as plain text, or as a selector once the family has more than one account.
 * The parent passes in the family, and `accounts` moves the signed-in account to the front.
 * Choosing an account runs `switchTo`, which asks for confirmation before it starts a session for
 * that client.
 */
import { Component, computed, inject, input } from '@angular/core';
import { AlertService } from '@core/feedback/alert.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { markup } from '@core/records/markup';
import { SessionStart } from '@core/session/session-start';
import { StateService } from '@core/state/state.service';
import type { FamilyMember } from '@app/clients/clients-family-account/family-member.model';
import { FamilySelectComponent } from '@app/clients/clients-family-account/family-select.component';

/** The signed-in user's name. For a client with a family, it opens the other accounts. */
@Component({
  selector: 'app-family-switch',
  imports: [FamilySelectComponent, PlainDirective],
  template: `
    <h2>
      @if (accounts().length > 1) {
        <app-family-select [accounts]="accounts()" [chosenId]="user().id" (choose)="switchTo($event)" />
      } @else {
        <span [plain]="[user().first, user().last].join(' ')"></span>
      }
    </h2>
  `,
  styles: `
    :host {
      max-width: 100%;
    }

    h2 {
      color: var(--text);
      font: 900 22px/26px var(--ion-font-family);
      overflow-wrap: break-word;
      text-wrap: pretty;
    }
  `,
})
export class FamilySwitchComponent {
  readonly #alert = inject(AlertService);
  readonly #state = inject(StateService);
  readonly #start = inject(SessionStart);

  readonly family = input.required<readonly FamilyMember[]>();
  protected readonly user = computed(() => this.#state.globalState.user());
  /** The signed-in account comes first. */
  protected readonly accounts = computed(() => {
    const isOwn = ({ id }: FamilyMember) => id === this.user().id;
    const family = this.family();
    // Filtering twice keeps the others in their given order: for user B, the list A, B, C becomes
    // B, A, C. If the user isn't in the list, the order doesn't change.
    return [...family.filter(isOwn), ...family.filter((account) => !isOwn(account))];
  });

  protected async switchTo({ id, first, last }: FamilyMember): Promise<void> {
    const message = markup`Switch to <strong>${first} ${last}</strong>?`;
    // Any answer other than `yes` leaves the current session as it is.
    if ((await this.#alert.ask({ message })) === 'yes')
      await this.#start.switchAccount({ signin_with_client_id: id });
  }
}

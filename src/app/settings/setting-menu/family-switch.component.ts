import { Component, computed, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronExpand } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { AlertService } from '@core/feedback/alert.service';
import { rowsOf } from '@core/data/read-reply';
import { PlainDirective } from '@core/pipes/plain.directive';
import { markup } from '@core/records/markup';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { ClientRecordService } from '@app/clients/client-record.service';

addIcons({ chevronExpand });

interface FamilyAccount {
  readonly id: string;
  readonly first?: string;
  readonly last?: string;
  /** Set for the member that the others hang on. */
  readonly main_account?: boolean | number;
}

/** The signed-in client's name. In a family it opens the accounts of the others. */
@Component({
  selector: 'app-family-switch',
  imports: [PlainDirective, IonIcon],
  template: `
    @if (accounts().length > 1) {
      <label>
        <select #choice aria-label="Account" (change)="switchTo(choice)">
          @for (account of accounts(); track account.id) {
            <option
              [value]="account.id"
              [selected]="account.id === user().id"
              [plain]="(account.first ?? '') + (account.main_account ? ' (master account)' : '')"
            ></option>
          }
        </select>
        <ion-icon name="chevron-expand" />
      </label>
    } @else {
      <h2 [plain]="[user().first, user().last].join(' ')"></h2>
    }
  `,
  styles: `
    h2,
    select {
      color: var(--text);
      font: 900 24px/32px var(--ion-font-family);
    }

    select {
      field-sizing: content;
      text-align: center;
      text-align-last: center;
    }

    label {
      display: inline-flex;
      align-items: center;
      gap: 4px;
      max-width: 100%;
      min-height: 44px;
    }

    ion-icon {
      flex: none;
      color: var(--icon);
      font-size: 20px;
    }
  `,
})
export class FamilySwitchComponent {
  readonly #alert = inject(AlertService);
  readonly #records = inject(ClientRecordService);
  readonly #state = inject(StateService);
  readonly #users = inject(UserService);

  readonly #family = signal<readonly FamilyAccount[]>([]);
  protected readonly user = computed(() => this.#state.globalState.user());
  /** Whoever is signed in comes first. */
  protected readonly accounts = computed(() => {
    const isOwn = ({ id }: FamilyAccount) => id === this.user().id;
    const family = this.#family();
    return [...family.filter(isOwn), ...family.filter((account) => !isOwn(account))];
  });

  constructor() {
    void this.#load();
  }

  protected async switchTo(choice: HTMLSelectElement): Promise<void> {
    const account = this.accounts().find(({ id }) => id === choice.value);
    if (!account) return;
    const message = markup`Switch to <strong>${account.first} ${account.last}</strong>?`;
    if ((await this.#alert.ask({ message })) === 'yes')
      await this.#users.switchAccount({ signin_with_client_id: account.id });
    else choice.value = this.user().id ?? '';
  }

  async #load(): Promise<void> {
    const { id } = this.user();
    if (!id) return;
    const reply = await lastValueFrom(this.#records.getFamilyAccounts(id));
    this.#family.set(rowsOf<FamilyAccount>(reply));
  }
}

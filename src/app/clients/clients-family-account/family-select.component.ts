/*
 * Shows the chosen account's name with an invisible native select stretched over it. A pick is
 * only a request: the account is emitted, the select is put back, and the parent decides whether
 * to switch by changing `chosenId`. The shown name and the selected option both derive from that
 * input, so they change together.
 */
import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronExpand } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import type { FamilyMember } from './family-member.model';

addIcons({ chevronExpand });

/** Switches between family members. The phone's native picker opens from anywhere on the name. */
@Component({
  selector: 'app-family-select',
  imports: [IonIcon, PlainDirective],
  template: `
    <ng-content />
    <span [plain]="chosen()?.first"></span>
    @if (chosen()?.main_account) {
      <small>(master account)</small>
    }
    <ion-icon name="chevron-expand" />
    <select #choice id="client-family-selection" aria-label="Family account" (change)="pick(choice)">
      @for (account of accounts(); track account.id) {
        <option
          [value]="account.id"
          [selected]="account.id === chosenId()"
          [disabled]="account.disabled"
          [plain]="(account.first ?? '') + (account.main_account ? ' (master account)' : '')"
        ></option>
      }
    </select>
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0 6px;
    }

    :host:focus-within {
      border-radius: 6px;
      outline: 2px solid var(--brand-ink);
      outline-offset: 2px;
    }

    ion-icon {
      flex: none;
      color: var(--icon);
      font-size: 20px;
    }

    small {
      color: var(--text-2);
      font: 400 14px/19px var(--ion-font-family);
    }

    select {
      position: absolute;
      inset: -9px 0;
      width: 100%;
      opacity: 0;
      cursor: pointer;
    }
  `,
})
export class FamilySelectComponent {
  readonly accounts = input.required<readonly FamilyMember[]>();
  readonly chosenId = input<string>();
  /** Emits the account to switch to. The selection stays the same until `chosenId` changes. */
  readonly choose = output<FamilyMember>();
  /**
   * Undefined while the accounts are empty or don't include `chosenId`. The template then shows no
   * name.
   */
  protected readonly chosen = computed(() => this.accounts().find(({ id }) => id === this.chosenId()));

  protected pick(choice: HTMLSelectElement): void {
    const account = this.accounts().find(({ id }) => id === choice.value);
    // The browser has already moved the select when `change` fires, and Angular wouldn't move it
    // back, as `chosenId` is unchanged. With account 1 chosen and 2 picked, 2 is looked up first,
    // the select returns to 1 and 2 is emitted. Resetting before the lookup would find account 1
    // again.
    choice.value = this.chosenId() ?? '';
    if (account) this.choose.emit(account);
  }
}

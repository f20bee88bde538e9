import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { cardOutline, receiptOutline, walletOutline } from 'ionicons/icons';
import type { ClientReport } from './client-report';

addIcons({ cardOutline, receiptOutline, walletOutline });

/** From this length on a price needs smaller figures. */
const LONG = 11;

/** What was charged to a client, what they have paid, and what that leaves. Until it is known only the labels show. */
@Component({
  selector: 'app-money-tiles',
  imports: [IonIcon],
  template: `
    @for (tile of tiles(); track $index) {
      <div [class]="tile.tint">
        <ion-icon [name]="tile.icon" />
        <b [class.long]="(tile.amount?.length ?? 0) >= LONG">{{ tile.amount }}</b>
        {{ tile.label }}
      </div>
    }
  `,
  styleUrl: './money-tiles.component.css',
})
export class MoneyTilesComponent {
  readonly report = input.required<ClientReport>();
  protected readonly LONG = LONG;

  protected readonly tiles = computed(() => {
    const { owing_reconciled, total_paid } = this.report();
    return [
      { label: 'Charges total', amount: owing_reconciled, icon: 'receipt-outline', tint: '' },
      { label: 'Payments total', amount: total_paid, icon: 'card-outline', tint: '' },
      { ...this.#balance(), icon: 'wallet-outline' },
    ];
  });

  #balance() {
    const { amountdue, amountcredit, isBalanced } = this.report();
    if (amountcredit) return { label: 'In credit', amount: amountcredit, tint: 'in' };
    if (isBalanced) return { label: 'Balanced', amount: amountdue, tint: '' };
    return { label: amountdue ? 'Amount due' : '', amount: amountdue, tint: amountdue ? 'due' : '' };
  }
}

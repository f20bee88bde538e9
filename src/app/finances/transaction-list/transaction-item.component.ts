import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { arrowUndoCircleOutline, arrowUndoOutline, helpCircleOutline } from 'ionicons/icons';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { TransactionModel } from '../transaction.model';

addIcons({ arrowUndoCircleOutline, arrowUndoOutline, helpCircleOutline });

const ORANGE = ['pending to sent', 'pending submission', 'refunded'];
const GREY = ['cancelled', 'late failure settled'];
/** These need no explanation. */
const PLAIN_STATUSES = ['Successful', 'Waiting'];

/** A payment or a charge among others: its day, what for, whose, and how much. */
@Component({
  selector: 'app-transaction-item-component',
  imports: [HelpTipDirective, IonIcon, PlainDirective, PricePipe, SafePipe],
  templateUrl: './transaction-item.component.html',
  styleUrl: './transaction-item.component.css',
})
export class TransactionItemComponent {
  readonly #hasMandates = inject(BusinessService).isIncludeGocardless();

  readonly transaction = input(new TransactionModel());
  /** Whose page the row stands on: only others are named there. */
  readonly client = input<ClientModel | null>(null);
  /** Say how the payment went in place of "Payment". */
  readonly showStatus = input(false);
  readonly isOpenable = input(false);
  readonly open = output<void>();

  readonly #amount = computed(() => Number(this.transaction().amount ?? 0));
  protected readonly size = computed(() => Math.abs(this.#amount()));
  /** What never came, or is gone again, has no sign: it counts for nothing. */
  protected readonly sign = computed(() => {
    const { is_payment, isUnpaid } = this.transaction();
    if (isUnpaid) return '';
    return is_payment !== this.#amount() < 0 ? '+' : '-';
  });
  protected readonly tint = computed(() => {
    const { is_payment, isUnpaid, status } = this.transaction();
    const word = (status ?? '').toLowerCase();
    if (!is_payment) return '';
    if (isUnpaid) return GREY.includes(word) ? '' : 'danger';
    if (this.#hasMandates || word === 'refunded') {
      if (ORANGE.includes(word)) return 'orange';
      if (GREY.includes(word)) return '';
    }
    return 'green';
  });
  protected readonly statusText = computed(() =>
    this.transaction().status?.replace(/(?<=pending to )sent/i, 'be sent'),
  );
  protected readonly explanation = computed(() => {
    const { status, status_tooltip } = this.transaction();
    return PLAIN_STATUSES.includes(status ?? '') ? '' : status_tooltip;
  });
}

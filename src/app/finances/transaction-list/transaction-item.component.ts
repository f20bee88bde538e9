/*
 * Works out how one transaction row looks: its sign and size, its colour, the wording of its
 * status and the explanation that goes with it. These are computed signals over the `transaction`
 * input, so they follow whenever the list hands in a new model. The model decides whether a
 * payment counts as unpaid or refunded, and the signals here build on that answer.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { arrowUndoCircleOutline, arrowUndoOutline, helpCircleOutline } from 'ionicons/icons';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { readNumber } from '@core/records/money';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { TransactionModel } from '../transaction.model';

addIcons({ arrowUndoCircleOutline, arrowUndoOutline, helpCircleOutline });

/**
 * Compared with the status in lower case, so entries here must be lower case too.
 */
const ORANGE = ['pending to sent', 'pending submission', 'refunded'];
const GREY = ['cancelled', 'late failure settled'];
/** These need no explanation. */
const PLAIN_STATUSES = ['Successful', 'Waiting'];

/** A payment or charge in a list. */
@Component({
  selector: 'app-transaction-item-component',
  imports: [HelpTipDirective, IonIcon, PlainDirective, PricePipe, SafePipe],
  templateUrl: './transaction-item.component.html',
  styleUrl: './transaction-item.component.css',
})
export class TransactionItemComponent {
  readonly #hasMandates = inject(BusinessService).isIncludeGocardless();

  readonly transaction = input(new TransactionModel());
  /** The client whose page this is. Rows name only other clients there. */
  readonly client = input<ClientModel | null>(null);
  /** Show a payment's status instead of "Payment". */
  readonly showStatus = input(false);
  readonly isOpenable = input(false);
  readonly open = output<void>();

  /**
   * A missing amount counts as 0. Text that isn't a number gives NaN, which fails the comparisons
   * in `isPartlyRefunded`.
   */
  readonly #amount = computed(() => Number(this.transaction().amount ?? 0));
  protected readonly size = computed(() => Math.abs(this.#amount()));
  /**
   * With status "refunded" and a size of 50, a refund of 20 is partial, but one of 50 is not.
   */
  protected readonly isPartlyRefunded = computed(() => {
    const { isRefunded, refunded_amount } = this.transaction();
    return isRefunded && readNumber(refunded_amount) > 0 && readNumber(refunded_amount) < this.size();
  });
  /** Empty for a failed or cancelled payment, as it doesn't count. */
  protected readonly sign = computed(() => {
    const { is_payment, isUnpaid } = this.transaction();
    if (isUnpaid) return '';
    // `<` binds before `!==`. A payment of 50 gives "+" and a charge of 50 gives "-", while a
    // discount of -20 gives "+".
    return is_payment !== this.#amount() < 0 ? '+' : '-';
  });
  protected readonly tint = computed(() => {
    const { is_payment, isUnpaid, status } = this.transaction();
    const word = (status ?? '').toLowerCase();
    if (!is_payment) return '';
    if (isUnpaid) return GREY.includes(word) ? '' : 'danger';
    // Without mandates the pending statuses stay green, and only a refund turns orange.
    const isMarked = this.#hasMandates || word === 'refunded';
    return isMarked && ORANGE.includes(word) ? 'orange' : 'green';
  });
  /**
   * The lookbehind keeps the words before the match: "Pending to sent" becomes "Pending to be
   * sent".
   */
  protected readonly statusText = computed(() =>
    this.transaction().status?.replace(/(?<=pending to )sent/i, 'be sent'),
  );
  protected readonly explanation = computed(() => {
    const { status, status_tooltip } = this.transaction();
    return PLAIN_STATUSES.includes(status ?? '') ? '' : status_tooltip;
  });
}

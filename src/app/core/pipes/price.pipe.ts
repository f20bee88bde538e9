import { Injectable, Pipe, type PipeTransform, inject } from '@angular/core';
import { formatMoney } from '@core/records/money';
import { StateService } from '@core/state/state.service';

/**
 * Formats an amount with the business's currency sign. It isn't pure, so that amounts on the screen change with the
 * currency.
 */
@Pipe({ name: 'price', pure: false })
@Injectable({ providedIn: 'root' })
export class PricePipe implements PipeTransform {
  readonly #state = inject(StateService);

  transform(amount: number | string | null | undefined): string {
    return formatMoney(this.#state.globalState.currencySign(), amount);
  }
}

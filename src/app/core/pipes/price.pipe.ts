import { Injectable, Pipe, type PipeTransform, inject } from '@angular/core';
import { formatMoney } from '@core/records/money';
import { StateService } from '@core/state/state.service';

/** Writes an amount with the business's currency sign. What is in sight follows when the business takes another one. */
@Pipe({ name: 'price', pure: false })
@Injectable({ providedIn: 'root' })
export class PricePipe implements PipeTransform {
  readonly #state = inject(StateService);

  transform(amount: number | string | null | undefined): string {
    return formatMoney(this.#state.globalState.currencySign(), amount);
  }
}

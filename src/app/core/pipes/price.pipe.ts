import { Injectable, Pipe, type PipeTransform, inject } from '@angular/core';
import { formatMoney } from '@core/records/money';
import { StorageService } from '@core/session/storage.service';

/** Writes an amount with the business's currency sign. */
@Pipe({ name: 'price' })
@Injectable({ providedIn: 'root' })
export class PricePipe implements PipeTransform {
  readonly #storage = inject(StorageService);

  transform(amount: number | string | null | undefined): string {
    return formatMoney(this.#storage.getUserField('currency_sign'), amount);
  }
}

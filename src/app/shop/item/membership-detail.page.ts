/*
 * Page for buying a membership, which adds a check of the start date to the inherited purchase
 * steps.
 */
import { Component } from '@angular/core';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import type { StoreItem } from '../store-item.model';
import { STORE_ITEM, StoreItemPage } from './store-item.page';

@Component({
  selector: 'app-membership-detail',
  imports: STORE_ITEM,
  templateUrl: './store-item.html',
  styleUrl: './store-item.css',
})
export default class MembershipDetail extends StoreItemPage {
  protected readonly type = 'membership';

  protected override readonly startDateError = (item: StoreItem): string => {
    // Today itself is accepted. The negated `>=` also rejects a day that can't be compared, such
    // as undefined or NaN, which a plain `<` would let through.
    const isPast = item.type === 'membership' && !(toDay(item.startDate) >= toDay(now()));
    return isPast ? 'Start date must not be earlier than today' : '';
  };
}

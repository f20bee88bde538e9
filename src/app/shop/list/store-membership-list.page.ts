/*
 * Lists the memberships of a category, and supplies the duration and period texts and the slot for
 * the chosen membership.
 */
import { Component } from '@angular/core';
import type { StoreMembershipModel } from '../store-item.model';
import { STORE_LIST, StoreListPage } from './store-list.page';

@Component({
  selector: 'app-stores-membership-list',
  imports: STORE_LIST,
  templateUrl: './store-service-list.html',
  styleUrl: './store-list.css',
})
export default class StoreMembershipListPage extends StoreListPage<StoreMembershipModel> {
  protected readonly type = 'membership';
  protected readonly title = 'Memberships';
  protected readonly noun = 'memberships';

  protected termOf({ duration }: StoreMembershipModel): string {
    // A missing or zero duration gives an empty text instead of a label without a value.
    return duration ? `Duration: ${duration}` : '';
  }

  protected periodOf({ termPeriodStr }: StoreMembershipModel): string {
    // `Month` becomes `/month`. An empty period stays empty, so no lone slash appears.
    return termPeriodStr && `/${termPeriodStr.toLowerCase()}`;
  }

  protected choose(item: StoreMembershipModel): void {
    this.store.currentMembership.set(item);
  }
}

/*
 * Lists the clients who hold one membership, with the name of that membership as the subtitle. The
 * base class provides the list, the service and the way back; this class tells it the kind and
 * turns its rows into the cards that the template shows. When a card asks for a refresh, the list
 * is loaded again.
 */
import { Component, inject } from '@angular/core';
import { BusinessService } from '@core/people/business.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { ActiveHoldersPage } from '../active-holders-page';
import { type ClientMembershipItemModel, membershipCards } from '../membership-cards';
import { MembershipClientItem } from '../membership-client-item/membership-client-item.component';

/** The clients who have a membership from the catalogue. */
@Component({
  selector: 'app-services-membership-actives',
  imports: [ListFrameComponent, MembershipClientItem, PageHeaderComponent],
  template: `
    <app-page-header title="Active clients for" [subtitle]="service()?.name ?? ''" [back]="back" />
    <app-list-frame [list]="list" skeleton="facts" picture="" text="No active memberships found">
      @for (holding of list.rows(); track holding.id) {
        <app-membership-client-item
          [membership]="holding.card"
          [client]="holding.client"
          [isActive]="true"
          [isViewActiveClient]="true"
          (refresh)="list.reload()"
        />
      }
    </app-list-frame>
  `,
})
export default class ServicesMembershipActivesClientPage extends ActiveHoldersPage<ClientMembershipItemModel> {
  readonly #business = inject(BusinessService);
  protected readonly kind = 'membership';

  protected cardsOf(rows: readonly object[]): readonly ClientMembershipItemModel[] {
    // Read at each conversion and not kept in a field, so the cards follow the value at that
    // moment.
    const isDebitSuccess = this.#business.isIncludeDebitSuccess();
    // The template passes the same two true values to its items, so change them in both places.
    return membershipCards(rows, { isActive: true, isViewActiveClient: true, isDebitSuccess });
  }
}

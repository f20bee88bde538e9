/*
 * Shows the client's active or former memberships and lets them turn automatic payments back on
 * where these have stopped. Rows, tabs and the empty state come from the base class, which gets
 * the purchases as an input. This component adds the one write, and after it reloads the parent's
 * list, through which the new state of the membership comes back.
 */
import { Component, inject } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { markup } from '@core/records/markup';
import type { ClientMembershipItemModel } from '@app/packages/membership-cards';
import { MembershipClientItem } from '@app/packages/membership-client-item/membership-client-item.component';
import { ClientFinancesService } from '../client-finances.service';
import { HOLDING_LIST, HoldingList } from './holding-list';

/**
 * The rows are view-only except for the button, which appears just for holdings with
 * `can_collect_again`. The empty text follows the tab, as in "No history memberships found".
 */
@Component({
  selector: 'app-my-purchases-memberships',
  imports: [HOLDING_LIST, MembershipClientItem],
  template: `
    <app-list-frame
      [list]="part()"
      skeleton="facts"
      picture="assets/img/memberships_empty.svg"
      [text]="'No ' + tab() + ' memberships found'"
    >
      <app-segment slot="above" [isSwitch]="true" [options]="tabs" [(chosen)]="tab" />
      @for (holding of rows(); track holding.id) {
        <app-membership-client-item [membership]="holding" [client]="client()" [viewOnly]="true">
          @if (holding.can_collect_again) {
            <div>Automatic payments stopped because your stored payment method was removed.</div>
            <button type="button" class="text-button" (click)="collect(holding)">
              Turn automatic payments back on
            </button>
          }
        </app-membership-client-item>
      }
    </app-list-frame>
  `,
  styles: ':host { display: contents; }',
})
export class MyPurchasesMemberships extends HoldingList<ClientMembershipItemModel> {
  readonly #finances = inject(ClientFinancesService);
  readonly #price = inject(PricePipe);
  readonly #writes = inject(WriteService);

  /**
   * The values are taken from the holding at the tap, so the amount in the question is the one
   * that is sent, even if the list reloads while the question is open.
   */
  protected async collect({ id, membership_name, owing, termPeriodStr }: ClientMembershipItemModel) {
    // With `owing` at 40 and a period of `Month`, this is the formatted price of 40 followed by
    // "per month".
    const amount = `${this.#price.transform(owing)} per ${termPeriodStr.toLowerCase()}`;
    const collected = await this.#writes.runWrite({
      ask: {
        header: 'Automatic payments',
        message: markup`From the next period, <b>${amount}</b> for ${membership_name} will be taken from your stored payment method. Do you agree?`,
      },
      // Sends the raw number and not the formatted text that the client agreed to.
      send: () => this.#finances.collectMembership(id, owing),
      ok: 'Your membership will be paid automatically again',
      refused: 'Unable to set up automatic payments',
    });
    // Reloads only after a successful write. `refresh` is optional on the list, so a list without
    // it is left as it is.
    if (collected) await this.list().refresh?.();
  }
}

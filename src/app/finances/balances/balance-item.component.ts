/*
 * Draws one client's balance, with the avatar, the name, up to four lines of text and the money at
 * the end. Empty texts are skipped, and the rest are tracked by index because two of them may be
 * equal. An amount due of 25 is shown with a minus and a credit of 25 with a plus. If both are 0,
 * null or missing, a zero marked "Balanced" takes their place.
 */
import { Component, input, output } from '@angular/core';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import type { ClientBalance } from './client-balance';

/** A row of the balances list. */
@Component({
  selector: 'app-balance-item-component',
  imports: [ClientAvatarComponent, PlainDirective, PricePipe, SafePipe],
  template: `
    @let row = balance();
    <app-client-avatar [client]="row.client" [size]="40" />
    <div class="row-body">
      <button
        type="button"
        class="row-title row-opener"
        [class.cancelled]="row.cancelled"
        [plain]="row.client.shownName"
        (click)="open.emit()"
      ></button>
      @for (text of [row.subTitle, row.locationName, row.status, row.description]; track $index) {
        @if (text) {
          <div class="row-text" [innerHTML]="text | safe"></div>
        }
      }
    </div>
    <div class="money">
      @if (row.owing) {
        <span class="amount due">-{{ row.owing | price }}</span>
        <small>Amount due</small>
      }
      @if (row.incredit) {
        <span class="amount in">+{{ row.incredit | price }}</span>
        <small>In credit</small>
      }
      @if (!row.owing && !row.incredit) {
        <span class="amount settled">{{ 0 | price }}</span>
        <small>Balanced</small>
      }
    </div>
  `,
  styles: `
    .row-title {
      text-align: left;
    }

    .row-body {
      min-width: min-content;
      max-width: 100%;
    }

    .row-text {
      overflow-wrap: break-word;
    }

    .cancelled {
      text-decoration: line-through;
    }

    :host {
      flex-wrap: wrap;
    }

    .money {
      align-self: center;
      margin-left: auto;
      gap: 0;
    }
  `,
  host: { class: 'row' },
})
export class BalanceItemComponent {
  /**
   * The template reads `row.client` unchecked, so a plain `BalanceModel` is not enough: it has to
   * pass through `withClient` first.
   */
  readonly balance = input.required<ClientBalance>();
  /**
   * Carries no value, as the parent knows which balance it gave to this row.
   */
  readonly open = output<void>();
}

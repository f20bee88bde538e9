/*
 * Shows the membership templates of the catalogue and fills in the price and the facts of each
 * one. The catalogue list does the loading, which this page starts when it is entered.
 */
import { Component, viewChild } from '@angular/core';
import { BasePage } from '@core/page/base-page';
import { PricePipe } from '@core/pipes/price.pipe';
import { CatalogueListComponent } from '@app/catalogue/catalogue-list/catalogue-list.component';
import { EventConstants } from '@app/events/event.constants';

/**
 * The unnamed template is the price and the one marked "facts" is the details. A missing amount or
 * the number 0 shows as "Free".
 */
@Component({
  selector: 'app-services-membership-list',
  imports: [CatalogueListComponent, PricePipe],
  template: `
    <app-catalogue-list type="membership" notice="No membership templates">
      <ng-template let-membership>
        @if (membership.payment_amount) {
          {{ membership.payment_amount | price }}{{ per(membership.termPeriodStr) }}
        } @else {
          Free
        }
      </ng-template>
      <ng-template #facts let-membership>
        <span>Duration: {{ membership.durationStr }}</span>
        <span>
          Sessions:
          {{
            membership.sessionUnlimited
              ? unlimited
              : membership.count_sessions + per(membership.sessionPeriodStr)
          }}
        </span>
        <span>
          Classes:
          {{
            membership.classUnlimited ? unlimited : membership.count_classes + per(membership.classPeriodStr)
          }}
        </span>
      </ng-template>
    </app-catalogue-list>
  `,
})
export default class ServicesMembershipListPage extends BasePage {
  protected readonly unlimited = EventConstants.UNLIMITED_TITLE;
  protected readonly list = viewChild.required(CatalogueListComponent);
  /**
   * "month" becomes "/month". An empty period stays empty, so no lone slash follows the amount.
   */
  protected readonly per = (period: string) => period && `/${period}`;

  /**
   * The list is a required view child, and reading it before the view exists throws, so this can't
   * move to the constructor.
   */
  ngOnEnter(): Promise<void> {
    return this.list().enter();
  }
}

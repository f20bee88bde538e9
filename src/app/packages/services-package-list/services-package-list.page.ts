/*
 * Lists the packages of the catalogue by giving the shared list component two templates: the
 * unnamed one shows the price, or "Free" for a cost of 0 or none, and `facts` shows duration and
 * credits.
 */
import { Component, viewChild } from '@angular/core';
import { BasePage } from '@core/page/base-page';
import { PricePipe } from '@core/pipes/price.pipe';
import { CatalogueListComponent } from '@app/catalogue/catalogue-list/catalogue-list.component';
import { EventConstants } from '@app/events/event.constants';

@Component({
  selector: 'app-services-package-list',
  imports: [CatalogueListComponent, PricePipe],
  template: `
    <app-catalogue-list type="package" notice="No package templates">
      <ng-template let-package>{{ package.total_cost ? (package.total_cost | price) : 'Free' }}</ng-template>
      <ng-template #facts let-package>
        <span>Duration: {{ package.durationStr }}</span>
        <span>Sessions: {{ package.sessionUnlimited ? unlimited : package.count_sessions }}</span>
        <span>Classes: {{ package.classUnlimited ? unlimited : package.count_classes }}</span>
      </ng-template>
    </app-catalogue-list>
  `,
})
export default class ServicePackageListPage extends BasePage {
  protected readonly unlimited = EventConstants.UNLIMITED_TITLE;
  /**
   * A required query throws if it is read before the view exists, so `ngOnEnter` must not run
   * before the first rendering.
   */
  protected readonly list = viewChild.required(CatalogueListComponent);

  ngOnEnter(): Promise<void> {
    return this.list().enter();
  }
}

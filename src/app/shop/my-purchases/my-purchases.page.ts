/*
 * Loads all of a client's purchases with one request and shows them under three tabs. The reply is
 * turned into a single Purchases object, held as the only row of a paged list, and each tab's
 * component receives its share of that row together with the list itself. On entry, a type left in
 * the navigation parameters can choose the first tab. For a sub-account the template shows the
 * header and its tabs, but no purchases.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import { payloadOf } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { BasePage } from '@core/page/base-page';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { EventService } from '@app/events/event.service';
import { ownPurchases } from '../client-finances.state';
import { toFinances } from '../to-finances';
import { MyPurchasesMemberships } from './my-purchases-memberships.component';
import { MyPurchasesPackages } from './my-purchases-packages.component';
import { MyPurchasesProducts } from './my-purchases-products.component';
import { type Purchases, purchasesIn } from './purchases';

type Tab = keyof Purchases;

const TABS = [
  { key: 'packages', title: 'Packages' },
  { key: 'memberships', title: 'Memberships' },
  { key: 'products', title: 'Products' },
] as const;

/** The signed-in client's purchases. The store opens this page after a purchase. */
@Component({
  selector: 'app-my-purchases',
  imports: [
    MyPurchasesMemberships,
    MyPurchasesPackages,
    MyPurchasesProducts,
    PageHeaderComponent,
    SegmentComponent,
  ],
  template: `
    <app-page-header title="My Purchases" [back]="back">
      <app-segment slot="below" [options]="tabs" [(chosen)]="tab" />
    </app-page-header>
    @if (!isSubAccount()) {
      @switch (tab()) {
        @case ('memberships') {
          <app-my-purchases-memberships [list]="list" [items]="bought().memberships" />
        }
        @case ('products') {
          <app-my-purchases-products [list]="list" [items]="bought().products" />
        }
        @default {
          <app-my-purchases-packages [list]="list" [items]="bought().packages" />
        }
      }
    }
  `,
})
export default class MyPurchases extends BasePage {
  readonly #events = inject(EventService);
  readonly #loader = inject(LoaderService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);

  protected readonly back = toFinances();
  protected readonly tabs = TABS;
  /**
   * Null is allowed because the segment writes to this signal too. The template's default case
   * then shows the packages.
   */
  protected readonly tab = signal<Tab | null>('packages');
  /** Only the master account of a family has purchases. */
  protected readonly isSubAccount = computed(() =>
    Boolean(this.#state.globalState.user().parent_family_account_id),
  );
  /**
   * The load wraps the whole reply in an array of one, so the list's paging, state and refresh
   * work on an object that isn't really a list.
   */
  protected readonly list = new PagedList<Purchases>({
    load: async () => [purchasesIn(payloadOf(await lastValueFrom(this.#events.getDashboardStore())))],
    slice: () => this.#state.of(ownPurchases),
    isQuiet: true,
    // A constant is enough as an id, because there is never a second row to tell apart.
    idOf: () => 'purchases',
  });
  /**
   * Before the first load there is no row, so an empty reply is converted instead. That gives the
   * child components empty arrays rather than undefined.
   */
  protected readonly bought = computed(() => this.list.rows()[0] ?? purchasesIn({}));

  async ngOnEnter(): Promise<void> {
    const type = this.#navParams.state?.['type'];
    // Turns the singular type into a tab key: "package" becomes "packages". A missing type becomes
    // "undefineds", which matches no tab, so the current tab stays.
    const bought = TABS.find(({ key }) => key === `${String(type)}s`);
    if (bought) {
      // Use the parameter once. If it stayed, entering this page again would switch the tab and
      // show the loading indicator again.
      this.#navParams.state = null;
      this.tab.set(bought.key);
    }
    // Show the loading indicator, as the client is waiting to see their new purchase.
    if (bought) await this.#loader.during(() => this.list.enter());
    else await this.list.enter();
  }
}

/*
 * Builds the client's menu of finance pages and forwards links that name a page in their `tab`
 * query parameter. Without such a forward, entering the page loads the payment options into
 * `online`. The menu is computed from that record, so "Make Payment" appears by itself once the
 * record allows one of the two payment kinds.
 */
import { Component, computed, inject, viewChild } from '@angular/core';
import { OneRecord } from '@core/data/one-record';
import { IonContent } from '@ionic/angular/ion-content';
import { addIcons } from 'ionicons';
import {
  bagCheckOutline,
  cardOutline,
  receiptOutline,
  repeatOutline,
  swapVerticalOutline,
} from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { LoaderService } from '@core/feedback/loader.service';
import { BasePage } from '@core/page/base-page';
import { UserService } from '@core/session/user.service';
import { HeaderComponent } from '@core/ui/header/header.component';
import { type MenuEntry, MenuListComponent } from '@core/ui/menu-list/menu-list.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { NavService } from '@core/utilities/nav.service';
import { ClientFinancesService } from '../client-finances.service';

addIcons({ bagCheckOutline, cardOutline, receiptOutline, repeatOutline, swapVerticalOutline });

/** The "Finances" menu of a client. */
@Component({
  selector: 'app-client-payments',
  imports: [HeaderComponent, IonContent, MenuListComponent, RetryComponent],
  template: `
    <app-header-component title="Finances" />
    <ion-content>
      <app-menu-list [entries]="entries()" />
      <app-retry [lists]="[online]" />
    </ion-content>
  `,
})
export default class ClientPaymentsPage extends BasePage {
  readonly #finances = inject(ClientFinancesService);
  readonly #loader = inject(LoaderService);
  readonly #nav = inject(NavService);
  readonly #users = inject(UserService);

  protected readonly header = viewChild.required(HeaderComponent);
  /**
   * `lastValueFrom` turns the observable into the promise that the record awaits. It rejects if
   * the observable ends without a value.
   */
  protected readonly online = new OneRecord('payment options', () =>
    lastValueFrom(this.#finances.getPaymentOnline()),
  );
  protected readonly entries = computed((): readonly MenuEntry[] => {
    // Reading the signal here makes the menu recompute when the record arrives. Until then both
    // flags are undefined and "Make Payment" is hidden, while the other four entries don't depend
    // on the record.
    const online = this.online.record();
    return [
      this.#entry('My Purchases', 'bag-check-outline', 'my-purchases'),
      this.#entry('Transactions', 'swap-vertical-outline', 'transactions'),
      this.#entry('Recurring Payments', 'repeat-outline', 'recurring-payments'),
      this.#entry('Invoices', 'receipt-outline', 'invoices'),
      {
        ...this.#entry('Make Payment', 'card-outline', 'paynow'),
        isShown: Boolean(online?.allow_clientpay_payments || online?.allow_paypal_payments),
      },
    ];
  });

  async ngOnEnter(): Promise<void> {
    // Neither this call nor the next is awaited, so a slow reply to them doesn't delay the forward
    // or the payment options.
    void this.header().checkUnreadExpired();
    void this.#users.getUserLogined();
    // A URL ending in `?tab=transactions` gives `transactions` and leads to `/transactions`.
    // `replaceUrl` drops the link from the history, so going back doesn't forward the client
    // again.
    const { tab } = this.router.parseUrl(this.router.url).queryParams as { readonly tab?: string };
    // Links with `tab` open that page once. If it doesn't exist, stay here.
    const isForwarded = tab && this.#nav.navigateForward(`/${tab}`, { replaceUrl: true }).catch(() => false);
    // A missing or empty `tab` is falsy and counts as not forwarded. A failed navigation has
    // become false through the `catch`, so in both cases the payment options load for the page
    // that stays open.
    if (!(await isForwarded)) await this.#loader.during(this.online.load);
  }

  #entry(label: string, icon: string, page: string): MenuEntry {
    // The page name is only the end of the path: `invoices` opens `/client-finances-invoices`.
    return { label, icon, open: () => this.#nav.navigateForward(`/client-finances-${page}`) };
  }
}

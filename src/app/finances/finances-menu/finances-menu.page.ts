import { Component, inject, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { BasePage } from '@core/page/base-page';
import { ClientService } from '@core/people/client.service';
import { HeaderComponent } from '@core/ui/header/header.component';
import { MenuListComponent } from '@core/ui/menu-list/menu-list.component';
import { financeEntries } from './finance-entries';

/** The menu of the finance pages. */
@Component({
  selector: 'app-finances-menu',
  imports: [HeaderComponent, IonContent, MenuListComponent],
  template: `
    <app-header-component title="Finances" />
    <ion-content><app-menu-list [entries]="entries" /></ion-content>
  `,
})
export default class FinancesMenuPage extends BasePage {
  readonly #clients = inject(ClientService);
  protected readonly header = viewChild.required(HeaderComponent);
  protected readonly entries = financeEntries();

  ngOnEnter(): void {
    void this.header().checkUnreadExpired();
    // Preload the clients: most of these pages need them, and thousands take a second. The pages retry after an
    // error.
    void this.#clients.getAll().catch(() => undefined);
  }
}

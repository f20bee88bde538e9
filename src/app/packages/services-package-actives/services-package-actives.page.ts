/*
 * Shows a card for each client who holds the package. `ActiveHoldersPage` supplies the list and
 * the service, `cardsOf` turns its rows into cards, and a refresh from any card reloads the whole
 * list. The subtitle stays empty while there is no service.
 */
import { Component } from '@angular/core';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { ActiveHoldersPage } from '../active-holders-page';
import type { ClientPackageModel } from '../client-package.model';
import { type ActivePackageClient, activePackageCard } from '../package-cards';
import { PackageClientItem } from '../package-client-item/package-client-item.component';

/** The clients who have a package from the catalogue. */
@Component({
  selector: 'app-services-package-actives',
  imports: [ListFrameComponent, PackageClientItem, PageHeaderComponent],
  template: `
    <app-page-header title="Active clients for" [subtitle]="service()?.name ?? ''" [back]="back" />
    <app-list-frame [list]="list" skeleton="facts" picture="" text="No active packages found">
      @for (holding of list.rows(); track holding.id) {
        <app-package-client-item
          [package]="holding.card"
          [client]="holding.client"
          [isActive]="true"
          [isViewActiveClient]="true"
          (refresh)="list.reload()"
        />
      }
    </app-list-frame>
  `,
})
export default class ServicesPackageActivesClientPage extends ActiveHoldersPage<ClientPackageModel> {
  protected readonly kind = 'package';

  /**
   * The name comes from the service and is handed to each card. A service without a name gives "".
   */
  protected cardsOf(
    rows: readonly object[],
    { name = '' }: { name?: string },
  ): readonly ClientPackageModel[] {
    // The cast only informs the type checker. Nothing verifies the fields of a row at run time.
    return rows.map((row) => activePackageCard(row as ActivePackageClient, name));
  }
}

/*
 * Lists the client's packages and lets them restart automatic payments for a package that still
 * has an amount to collect. The tabs, rows, client and active flag used by the template come from
 * the inherited HoldingList, so the class itself adds only the write. After a successful write it
 * refreshes the list it was given, and the rows are drawn from the new data.
 */
import { Component, inject } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { markup } from '@core/records/markup';
import type { ClientPackageModel } from '@app/packages/client-package.model';
import { PackageClientItem } from '@app/packages/package-client-item/package-client-item.component';
import { ClientFinancesService } from '../client-finances.service';
import { HOLDING_LIST, HoldingList } from './holding-list';

@Component({
  selector: 'app-my-purchases-packages',
  imports: [HOLDING_LIST, PackageClientItem],
  template: `
    <app-list-frame
      [list]="part()"
      skeleton="facts"
      picture="assets/img/packages_empty.svg"
      [text]="'No ' + tab() + ' packages found'"
    >
      <app-segment slot="above" [isSwitch]="true" [options]="tabs" [(chosen)]="tab" />
      @for (holding of rows(); track holding.id) {
        <app-package-client-item
          [package]="holding"
          [client]="client()"
          [isActive]="isActive()"
          [isViewOnDashboard]="true"
          [viewOnly]="true"
        >
          @if (holding.rest_to_collect) {
            <div>
              The rest is no longer collected automatically because your stored payment method was removed.
            </div>
            <button type="button" class="text-button" (click)="collect(holding)">
              Turn automatic payments back on
            </button>
          }
        </app-package-client-item>
      }
    </app-list-frame>
  `,
  styles: ':host { display: contents; }',
})
export class MyPurchasesPackages extends HoldingList<ClientPackageModel> {
  readonly #finances = inject(ClientFinancesService);
  readonly #price = inject(PricePipe);
  readonly #writes = inject(WriteService);

  /**
   * Offered only on rows whose rest_to_collect is truthy, so a rest of 0 or a missing one never
   * gets here from the template. The default for package_name covers undefined, but not null.
   */
  protected async collect({
    id,
    package_name = '',
    rest_to_collect: rest,
  }: ClientPackageModel): Promise<void> {
    const collected = await this.#writes.runWrite({
      ask: {
        header: 'Automatic payments',
        message: markup`The <b>${this.#price.transform(rest)}</b> left to pay for ${package_name} will be taken from your stored payment method. Anything overdue will be taken tomorrow. Do you agree?`,
      },
      // Sends the same rest that the question quotes, so the client agrees to exactly the amount
      // that is requested.
      send: () => this.#finances.collectPackage(id, rest),
      ok: 'Your package will be paid automatically again',
      refused: 'Unable to set up automatic payments',
    });
    // A list without a refresh method is left as it is, because the optional call then does
    // nothing.
    if (collected) await this.list().refresh?.();
  }
}

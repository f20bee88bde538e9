/*
 * Shows a client's packages in the tabs of the base class, which handles entering, switching tabs
 * and selling another package. This page only names the kind, points to the stored package slices
 * and turns the service's reply into cards. Unlike memberships, packages need no facts from a
 * payment gateway.
 */
import { Component, inject } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import type { ClientPackageModel } from '../client-package.model';
import { ClientServicesTab } from '../client-services-tab';
import { packageCards } from '../package-cards';
import { PackageClientItem } from '../package-client-item/package-client-item.component';
import { PackageService } from '../package.service';
import { type ClientItemsState, clientPackages } from '../packages.state';

/** A client's current and past packages, where the business can sell another one. */
@Component({
  selector: 'app-clients-packages',
  imports: [ListFrameComponent, PackageClientItem, SegmentComponent],
  template: `
    <app-list-frame
      [list]="list()"
      skeleton="facts"
      picture="assets/img/packages_empty.svg"
      [text]="'No ' + tab() + ' packages found'"
      [action]="isAllowAdd ? 'Add package' : ''"
      (add)="onAssign()"
    >
      <app-segment
        slot="above"
        [isSwitch]="true"
        [options]="tabs"
        [chosen]="tab()"
        (chosenChange)="onTabChange($event)"
      />
      @for (holding of list().rows(); track holding.id) {
        <app-package-client-item [package]="holding" [client]="client()" [isActive]="tab() === 'active'" />
      }
    </app-list-frame>
  `,
})
export default class ClientsPackagesPage extends ClientServicesTab<ClientPackageModel> {
  readonly #packages = inject(PackageService);
  /**
   * The base class puts this into `services-package-list` when it opens the services to sell.
   */
  protected readonly kind = 'package';

  protected slices(): ClientItemsState<ClientPackageModel> {
    // Read on each call, so the base class gets the slices that belong to the current state.
    return this.state.of(clientPackages);
  }

  /**
   * `isActive` is used twice: it selects what the service returns, and it is passed on to
   * `packageCards` with the whole payload. The client's id is read when a load starts, not when
   * the page is created.
   */
  protected load(isActive: boolean): Observable<readonly ClientPackageModel[]> {
    return this.#packages
      .getClientPackages(this.client().id, isActive)
      .pipe(map((reply) => packageCards(payloadOf(reply), isActive)));
  }
}

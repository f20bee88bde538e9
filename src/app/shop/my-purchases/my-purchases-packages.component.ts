import { Component } from '@angular/core';
import type { ClientPackageModel } from '@app/packages/client-package.model';
import { PackageClientItem } from '@app/packages/package-client-item/package-client-item.component';
import { HELD_LIST, HeldList } from './held-list';

@Component({
  selector: 'app-my-purchases-packages',
  imports: [HELD_LIST, PackageClientItem],
  template: `
    <app-list-frame
      [list]="part()"
      skeleton="facts"
      picture="assets/img/packages_empty.svg"
      [text]="'No ' + tab() + ' packages found'"
    >
      <app-segment slot="above" [isSwitch]="true" [options]="tabs" [(chosen)]="tab" />
      @for (held of rows(); track held.id) {
        <app-package-client-item
          [package]="held"
          [client]="client()"
          [isActive]="isActive()"
          [isViewOnDashboard]="true"
          [viewOnly]="true"
        />
      }
    </app-list-frame>
  `,
  styles: ':host { display: contents; }',
})
export class MyPurchasesPackages extends HeldList<ClientPackageModel> {}

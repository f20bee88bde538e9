import { Component } from '@angular/core';
import type { ClientMembershipItemModel } from '@app/packages/membership-cards';
import { MembershipClientItem } from '@app/packages/membership-client-item/membership-client-item.component';
import { HELD_LIST, HeldList } from './held-list';

@Component({
  selector: 'app-my-purchases-memberships',
  imports: [HELD_LIST, MembershipClientItem],
  template: `
    <app-list-frame
      [list]="part()"
      skeleton="facts"
      picture="assets/img/memberships_empty.svg"
      [text]="'No ' + tab() + ' memberships found'"
    >
      <app-segment slot="above" [isSwitch]="true" [options]="tabs" [(chosen)]="tab" />
      @for (held of rows(); track held.id) {
        <app-membership-client-item [membership]="held" [client]="client()" [viewOnly]="true" />
      }
    </app-list-frame>
  `,
  styles: ':host { display: contents; }',
})
export class MyPurchasesMemberships extends HeldList<ClientMembershipItemModel> {}

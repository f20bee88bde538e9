/*
 * Shows the open client's family and, after a change, renews the other places that hold the same
 * data. The rows come from the shared `familyList`, while the child component does the editing and
 * calls `refreshFamily` when something has changed.
 */
import { Component, inject } from '@angular/core';
import { ClientService } from '@core/people/client.service';
import { ClientPage } from '@core/page/client-page';
import { clientsState } from '@core/people/client-list.state';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { familyList } from './family-list';
import { FamilyMembersComponent } from './family-members.component';

/** The family members of a client with a master account. */
@Component({
  selector: 'app-clients-family-account',
  imports: [FamilyMembersComponent, PageHeaderComponent],
  template: `
    <app-page-header title="Family Accounts" [subtitle]="clientName()" [back]="onBack" />
    <app-family-members [list]="list" [masterId]="client().id" [reload]="refreshFamily" />
  `,
})
export default class ClientsFamilyAccountPage extends ClientPage {
  readonly #clients = inject(ClientService);

  /**
   * The shared list also holds the open client and members the user can't see. Both are left out
   * here.
   */
  protected readonly list = familyList((accounts) =>
    accounts.filter(({ id, disabled }) => !disabled && id !== this.client().id),
  );
  protected readonly onBack = (): unknown => this.navParams.goBack('/tabs/clients');

  protected onClientEnter(): Promise<void> {
    return this.list.enter();
  }

  /** The family also appears in the client's own record, in the client list and in events. */
  protected readonly refreshFamily = async (): Promise<void> => {
    // Kept from before the awaits, because another client may be open by the time they finish. The
    // fetched record is then dropped instead of replacing that client.
    const { id } = this.client();
    this.state.markEventsChanged();
    // Comes before the list is reloaded: for limited trainers the list compares its members with
    // the known clients, and a member just added could otherwise count as disabled.
    await this.#clients.refreshStorage();
    await this.list.reload();
    const client = await this.#clients.getByIdAsync(id);
    if (client && this.client().id === id)
      this.state.of(clientsState).currentItem.set(this.#clients.setClientPaymentInfo(client));
  };
}

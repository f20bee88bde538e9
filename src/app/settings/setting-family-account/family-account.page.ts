/*
 * Shows the signed-in client's family and hands the member list the callbacks it needs. Entering
 * the page and refreshing it both load the list and the permission side by side. A change to the
 * family goes through `getFamilyMembers` instead, which first updates the other places that hold
 * clients. Whether changes are possible depends on the loaded permission and on the signed-in user
 * together.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { BasePage } from '@core/page/base-page';
import { ClientAreaService } from '@core/people/client-area.service';
import { ClientService } from '@core/people/client.service';
import { toBoolean } from '@core/records/base-model-helpers';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavService } from '@core/utilities/nav.service';
import { FamilyMembersComponent } from '@app/clients/clients-family-account/family-members.component';
import { ownFamilyList } from '../own-family';

/** The family members of the signed-in client. The business can prevent clients from changing them. */
@Component({
  selector: 'app-family-account',
  imports: [FamilyMembersComponent, PageHeaderComponent],
  template: `
    <app-page-header title="Family Accounts" [back]="onBack" />
    <app-family-members
      [list]="list"
      [masterId]="ownId()"
      [canChange]="canChange()"
      [reload]="getFamilyMembers"
      [refresh]="doRefresh"
    />
  `,
})
export default class FamilyAccount extends BasePage {
  readonly #area = inject(ClientAreaService);
  readonly #clients = inject(ClientService);
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);

  protected readonly ownId = computed(() => this.#state.globalState.user().id ?? '');
  /**
   * The signed-in account is left out, so the rows are the other accounts. The filter reads
   * `ownId()` each time it runs.
   */
  protected readonly list = ownFamilyList((accounts) => accounts.filter(({ id }) => id !== this.ownId()));
  /** False until the settings are loaded. */
  readonly #isAllowed = signal(false);
  /** Only the master account can change the family. */
  protected readonly canChange = computed(
    () => this.#isAllowed() && !this.#state.globalState.user().parent_family_account_id,
  );

  async ngOnEnter(): Promise<void> {
    await Promise.all([this.list.enter(), this.#loadPermission()]);
  }

  /**
   * An arrow function, like the two below, because the template passes it on as a value and it
   * must keep this page as `this`.
   */
  protected readonly onBack = (): void => void this.#nav.navigateBack('/setting-menu');

  /** Family members also appear in the client list, which bookings use, and in events. */
  protected readonly getFamilyMembers = async (): Promise<void> => {
    // Done before the requests, so that a failure in one of them can't skip it.
    this.#state.markEventsChanged();
    await this.#clients.refreshStorage();
    await this.list.reload();
  };

  protected readonly doRefresh = (): Promise<unknown> =>
    Promise.all([this.list.refresh(), this.#loadPermission()]);

  async #loadPermission(): Promise<void> {
    const settings = payloadOf<ServerRecord>(await lastValueFrom(this.#area.getClientAreaSettings()));
    // The setting is a prohibition, so it is inverted here. If the request rejects, the previous
    // value stays, which is `false` on a first visit.
    this.#isAllowed.set(!toBoolean(settings['disallow_clients_adding_family_members']));
  }
}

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

/** Who hangs on the signed-in client's account. The business may keep its clients from changing that. */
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
  protected readonly list = ownFamilyList((accounts) => accounts.filter(({ id }) => id !== this.ownId()));
  /** Not before the business's settings have said so. */
  readonly #isAllowed = signal(false);
  /** The main account of a family looks after the others. */
  protected readonly canChange = computed(
    () => this.#isAllowed() && !this.#state.globalState.user().parent_family_account_id,
  );

  async ngOnEnter(): Promise<void> {
    await Promise.all([this.list.enter(), this.#askWhetherAllowed()]);
  }

  protected readonly onBack = (): void => void this.#nav.navigateBack('/setting-menu');

  /** The clients list, by which a booking knows for whom it can be, has its members too, and events name them. */
  protected readonly getFamilyMembers = async (): Promise<void> => {
    this.#state.markEventsChanged();
    await this.#clients.refreshStorage();
    await this.list.reload();
  };

  protected readonly doRefresh = (): Promise<unknown> =>
    Promise.all([this.list.refresh(), this.#askWhetherAllowed()]);

  async #askWhetherAllowed(): Promise<void> {
    const settings = payloadOf<ServerRecord>(await lastValueFrom(this.#area.getClientAreaSettings()));
    this.#isAllowed.set(!toBoolean(settings['disallow_clients_adding_family_members']));
  }
}

import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronExpand, shuffleOutline, sparklesOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { rowsOf } from '@core/data/read-reply';
import type { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { ClientPage } from '@core/page/client-page';
import { PlainDirective } from '@core/pipes/plain.directive';
import { type MenuEntry, MenuListComponent } from '@core/ui/menu-list/menu-list.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavService } from '@core/utilities/nav.service';
import { AvatarHeader } from '../avatar-header/avatar-header.component';

addIcons({ chevronExpand, shuffleOutline, sparklesOutline });

interface FamilyAccount {
  readonly id: string;
  readonly first: string;
  readonly main_account: unknown;
  /** Absent when the signed-in user may not see this member. */
  readonly client?: ClientModel;
}

/** The menu of one client: everything that the business keeps about them, and the way to the others of the family. */
@Component({
  selector: 'app-clients-setting',
  imports: [PlainDirective, AvatarHeader, IonContent, IonIcon, MenuListComponent, PageHeaderComponent],
  templateUrl: './clients-setting.page.html',
  styleUrl: './clients-setting.page.css',
})
export default class ClientsSettingPage extends ClientPage {
  readonly #clients = inject(ClientService);
  readonly #nav = inject(NavService);

  readonly #accounts = signal<readonly FamilyAccount[]>([]);
  /** The accounts of the family that the client belongs to; none when there is no family. */
  protected readonly familyAccounts = computed(() =>
    this.#accounts().some(({ id }) => id === this.client().id) ? this.#accounts() : [],
  );
  protected readonly entries = computed<readonly MenuEntry[]>(() => [
    {
      label: 'Services',
      icon: 'sparkles-outline',
      isShown: !this.client().parent_family_account_id,
      open: () => this.#nav.navigateForward('/clients-services'),
    },
  ]);

  protected readonly back = (): unknown => {
    const { activeTab } = this.state.clientsState.management;
    activeTab.set(this.client().status ?? activeTab());
    return this.#nav.navigateBack('/clients-list');
  };

  protected async onClientEnter({ id }: ClientModel): Promise<void> {
    const reply = await lastValueFrom(this.#clients.getFamilyAccounts(id));
    const accounts = rowsOf<FamilyAccount>(reply);
    const clients = accounts.length ? await this.#clients.getAll() : [];
    this.#accounts.set(
      accounts.map((account) => ({ ...account, client: this.#clients.getById(clients, account.id) })),
    );
  }

  protected switchTo(id: string): void {
    const client = this.familyAccounts().find((account) => account.id === id)?.client;
    if (client) this.#clients.refreshCurrentClientManage(client);
  }
}

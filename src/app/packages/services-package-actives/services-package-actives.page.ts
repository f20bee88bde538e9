import { Component, inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { BasePage } from '@core/page/base-page';
import { BusinessService } from '@core/people/business.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { ServiceCateService } from '@app/catalogue/service-cate.service';
import { type ActivePackageClient, activePackageCard } from '../package-cards';
import type { ClientPackageModel, ServicePackageModel } from '../package.model';
import { PackageClientItem } from '../package-client-item/package-client-item.component';

interface Holding {
  readonly id: string;
  readonly card: ClientPackageModel;
  readonly client: ClientModel;
}

/** The clients who hold a package of the catalogue. */
@Component({
  selector: 'app-services-package-actives',
  imports: [ListFrameComponent, PackageClientItem, PageHeaderComponent],
  template: `
    <app-page-header title="Active clients for" [subtitle]="package()?.name ?? ''" [back]="back" />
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
export default class ServicesPackageActivesClientPage extends BasePage {
  readonly #categories = inject(ServiceCateService);
  readonly #clients = inject(ClientService);
  readonly #navParams = inject(NavParamsService);
  readonly #seesOwnOnly = inject(BusinessService).isLimitedBy(
    TrainerConstants.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION,
  );

  protected readonly package = signal<ServicePackageModel | null>(null);
  protected readonly list = new PagedList<Holding>({
    about: () => this.package()?.id,
    load: () => this.#load(),
  });
  protected readonly back = (): unknown => this.#navParams.goBack('/tabs/services');

  async ngOnEnter(): Promise<void> {
    const service = this.#navParams.state?.['package'] as ServicePackageModel | undefined;
    if (!service) {
      this.#navParams.backRouter();
      return;
    }
    this.package.set(service);
    await this.list.enter();
  }

  /** A holder may be missing in the phone's list. Who sees only their own clients gets no others here either. */
  async #load(): Promise<readonly Holding[]> {
    const { id = '', name = '' } = this.package() ?? {};
    const [clients, reply] = await Promise.all([
      this.#clients.getAll(),
      lastValueFrom(this.#categories.getActiveClients('package', id)),
    ]);
    return rowsOf<ActivePackageClient>(reply).flatMap((row) => {
      const known = this.#clients.getById(clients, row.client_id);
      if (!known && this.#seesOwnOnly) return [];
      const client = known ?? new ClientModel({ id: row.client_id, first: row.client_name, last: '' });
      return [
        {
          id: row.id,
          card: activePackageCard(row, name),
          client: this.#clients.setClientPaymentInfo(client),
        },
      ];
    });
  }
}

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
import { type ClientMembershipItemModel, membershipCards } from '../membership-cards';
import { MembershipClientItem } from '../membership-client-item/membership-client-item.component';
import type { ServiceMembershipModel } from '../membership.model';

interface Holding {
  readonly id: string;
  readonly card: ClientMembershipItemModel;
  readonly client: ClientModel;
}

/** The clients who hold a membership of the catalogue. */
@Component({
  selector: 'app-services-membership-actives',
  imports: [ListFrameComponent, MembershipClientItem, PageHeaderComponent],
  template: `
    <app-page-header title="Active clients for" [subtitle]="membership()?.name ?? ''" [back]="back" />
    <app-list-frame [list]="list" skeleton="facts" picture="" text="No active memberships found">
      @for (holding of list.rows(); track holding.id) {
        <app-membership-client-item
          [membership]="holding.card"
          [client]="holding.client"
          [isActive]="true"
          [isViewActiveClient]="true"
          (refresh)="list.reload()"
        />
      }
    </app-list-frame>
  `,
})
export default class ServicesMembershipActivesClientPage extends BasePage {
  readonly #business = inject(BusinessService);
  readonly #categories = inject(ServiceCateService);
  readonly #clients = inject(ClientService);
  readonly #navParams = inject(NavParamsService);
  readonly #seesOwnOnly = this.#business.isLimitedBy(
    TrainerConstants.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION,
  );

  protected readonly membership = signal<ServiceMembershipModel | null>(null);
  protected readonly list = new PagedList<Holding>({
    about: () => this.membership()?.id,
    load: () => this.#load(),
  });
  protected readonly back = (): unknown => this.#navParams.goBack('/tabs/services');

  async ngOnEnter(): Promise<void> {
    const service = this.#navParams.state?.['membership'] as ServiceMembershipModel | undefined;
    if (!service) {
      this.#navParams.backRouter();
      return;
    }
    this.membership.set(service);
    await this.list.enter();
  }

  /** A holder may be missing in the phone's list. Who sees only their own clients gets no others here either. */
  async #load(): Promise<readonly Holding[]> {
    const [clients, reply] = await Promise.all([
      this.#clients.getAll(),
      lastValueFrom(this.#categories.getActiveClients('membership', this.membership()?.id ?? '')),
    ]);
    const isDebitSuccess = this.#business.isIncludeDebitSuccess();
    const cards = membershipCards(rowsOf(reply), {
      isActive: true,
      isViewActiveClient: true,
      isDebitSuccess,
    });
    return cards.flatMap((card) => {
      const known = this.#clients.getById(clients, card.client_id);
      if (!known && this.#seesOwnOnly) return [];
      const client = known ?? new ClientModel({ id: card.client_id, first: card.client_name, last: '' });
      return [{ id: card.id, card, client: this.#clients.setClientPaymentInfo(client) }];
    });
  }
}

/*
 * Loads the holders of one package or membership and pairs each card with its client. The service
 * comes from the navigation state under the key that the subclass gives as its kind, and the same
 * kind selects what is requested from the server. Subclasses also convert the reply's rows to
 * cards, while loading, matching clients and going back are shared here.
 */
import { Directive, inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { BasePage } from '@core/page/base-page';
import { BusinessService } from '@core/people/business.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { ServiceCateService } from '@app/catalogue/service-cate.service';

interface Service {
  readonly id?: string;
  readonly name?: string;
}

interface Card {
  readonly id: string;
  readonly client_id: string;
  readonly client_name?: string;
}

/** Base of the pages that list the clients who have a package or membership from the catalogue. */
@Directive()
export abstract class ActiveHoldersPage<C extends Card> extends BasePage {
  readonly #categories = inject(ServiceCateService);
  readonly #clients = inject(ClientService);
  readonly #navParams = inject(NavParamsService);
  readonly #seesOwnOnly = inject(BusinessService).isLimitedBy(
    TrainerConstants.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION,
  );

  /**
   * Fields of a subclass are set after those of this class, so this must not be read in an
   * initializer here, only in code that runs later.
   */
  protected abstract readonly kind: 'package' | 'membership';
  /** Converts the server's rows to cards. */
  protected abstract cardsOf(rows: readonly object[], service: Service): readonly C[];

  protected readonly service = signal<Service | null>(null);
  protected readonly list = new PagedList({ dependsOn: () => this.service()?.id, load: () => this.#load() });
  protected readonly back = (): unknown => this.#navParams.goBack('/tabs/services');

  async ngOnEnter(): Promise<void> {
    const service = this.#navParams.state?.[this.kind] as Service | undefined;
    if (!service) {
      this.#navParams.backRouter();
      return;
    }
    // Must be set before the list is entered, as loading reads the service and the list depends on
    // its id.
    this.service.set(service);
    await this.list.enter();
  }

  /** Clients missing from the cached list are shown by name, unless the user can only see their own. */
  async #load(): Promise<readonly { id: string; card: C; client: ClientModel }[]> {
    const service = this.service() ?? {};
    // Both requests run at the same time, and the load fails if either does.
    const [clients, reply] = await Promise.all([
      this.#clients.getAll(),
      lastValueFrom(this.#categories.getActiveClients(this.kind, service.id ?? '')),
    ]);
    return this.cardsOf(rowsOf(reply), service).flatMap((card) => {
      const cached = this.#clients.getById(clients, card.client_id);
      if (!cached && this.#seesOwnOnly) return [];
      // The card has the name in one piece, so all of it goes into the first name.
      const client = cached ?? new ClientModel({ id: card.client_id, first: card.client_name, last: '' });
      // The row takes the card's id, not the client's: a client with two cards gets two distinct
      // rows.
      return [{ id: card.id, card, client: this.#clients.setClientPaymentInfo(client) }];
    });
  }
}

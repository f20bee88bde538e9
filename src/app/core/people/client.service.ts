import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { lastValueFrom } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { openExternal } from '@core/device/open-external';
import { AlertService } from '@core/feedback/alert.service';
import { clientsState } from '@core/people/client-list.state';
import { markup } from '@core/records/markup';
import { isEqual } from '@core/records/objects';
import { type ClientGateway, gatewayOf, payTypeOf } from './client-gateway';
import { ClientList } from './client-list';
import { ClientModel } from './client.model';
import { numberToCall } from './phone';

const NO_GATEWAY = { gatewayName: 'Payment Integration', gatewayRoute: 'payment-integration' };

/** The business's clients: use this to load, save, delete or call them, and to find out how they pay. */
@Injectable({ providedIn: 'root' })
export class ClientService extends ClientList {
  readonly #alert = inject(AlertService);
  readonly #write = inject(WriteService);
  readonly #nav = inject(NavController);

  readonly save = (client: object) => this.hapiSet(ClientModel.API_REQUEST, client);
  readonly delete = (id: string, owed?: ServerRecord) => this.hapiDelete(ClientModel.API_REQUEST, id, owed);
  readonly setAswersQuestions = (answers: object) => this.hapiSet(ClientModel.ANSWERS_QUESTIONS, answers);
  readonly saveCommunicationPreferences = (preferences: object) =>
    this.hapiSet(ClientModel.SET_COMMUNICATION_PREFERENCES_REQUEST, preferences);

  /** Asks for confirmation, deletes the client, and goes back to the client list. */
  async onDelete(id: string | null | undefined): Promise<void> {
    if (!id) return;
    const page = location.pathname;
    const isRemoved = await this.remove({
      ask: {
        header: 'Remove Client',
        message:
          'Warning: By deleting this client, it will remove all related information including their statistics. ' +
          'Past sessions and payments stay in the books. Only continue if you are certain you wish to permanently ' +
          "remove the client rather than keep them in an 'inactive' state which will still hold their historic data. " +
          'Do you still wish to continue?',
        yes: 'Delete',
        no: 'Cancel',
      },
      send: (owed) => this.delete(id, owed),
      ok: 'Client has been removed successfully',
      refused: 'Unable to remove client',
    });
    if (!isRemoved) return;
    this.state.markEventsChanged();
    await this.deleteInStorage(id);
    // The other family members are now separate clients.
    await this.refreshStorage();
    // Stay on the page if the user has opened another one since.
    if (location.pathname === page) await this.#nav.navigateBack('/clients-list');
  }

  /** Removes a client or family member. If money is owed or something is lost, the service asks to confirm that. */
  async remove(write: Pick<Write, 'ask' | 'send' | 'rule' | 'ok' | 'refused'>): Promise<boolean> {
    const removed = await this.#write.runWrite({
      rule: 'result',
      ...write,
      questionIn: ({ owing, losses, error, errors }) =>
        owing || losses
          ? {
              header: 'Remove anyway?',
              message: String(error ?? errors),
              yes: 'Remove',
              no: 'Cancel',
              yesFields: { owing_seen: owing, losses_seen: losses },
            }
          : null,
    });
    return Boolean(removed);
  }

  async onCall(phone: string | null | undefined): Promise<void> {
    if (!phone) return;
    const number = numberToCall(phone, this.state.globalState.user().dial_code);
    const message = markup`Are you sure you want to call this client with phone number ${number}?`;
    await this.#alert.ask({ message, inTap: () => openExternal(`tel:${number}`) });
  }

  /** Opens another client, and clears the data loaded for the previous one. */
  refreshCurrentClientManage(client: ClientModel): void {
    this.state.of(clientsState).currentItem.set(this.setClientPaymentInfo(client));
    this.state.forgetClient();
  }

  /** Loads the open client again, as the client or a colleague may have changed the details. */
  async refreshOpenClient(): Promise<void> {
    const { currentItem } = this.state.of(clientsState);
    const open = currentItem();
    if (!open?.id) return;
    const info = await this.#readInfo(open.id);
    // The user may have changed something in the meantime, or opened another client.
    if (currentItem() !== open) return;
    const latest = this.setClientPaymentInfo(new ClientModel({ ...open, ...info }));
    if (isEqual(latest, open)) return;
    currentItem.set(latest);
    await this.updateInStorage(latest);
  }

  getClientPaymentGatway(gateway: string, client?: ClientModel): ClientGateway {
    return gatewayOf(gateway, client);
  }

  /** Returns the client with their gateway, its name and its route. */
  setClientPaymentInfo(client: ClientModel): ClientModel {
    const business = this.#businessGateway;
    if (!business) return new ClientModel({ ...client, ...NO_GATEWAY });
    const { name, route, gateway } = gatewayOf(business, client);
    return new ClientModel({
      ...client,
      gatewayName: name,
      gatewayRoute: route || NO_GATEWAY.gatewayRoute,
      paymentGateway: gateway || business,
    });
  }

  /**
   * Updates the client's payment type after their payment method was loaded. The business's gateway decides
   * the type, as the client's own may belong to a deleted payment method. This can finish late, so it keeps
   * newer changes to the open client, and doesn't replace another client opened since.
   */
  refreshClientPay(
    client: ClientModel,
    isNothingStored: boolean,
    isCard?: boolean | null,
    chosen: string | null = null,
  ): ClientModel {
    const gateway = this.#businessGateway || (client.paymentGateway ?? '');
    return this.#noteClientPay(client, isNothingStored ? null : payTypeOf(gateway, Boolean(isCard), chosen));
  }

  /** Reloads the payment type before a sale, as the client may have stored a card on their own phone. */
  async readClientPay(client: ClientModel): Promise<ClientModel> {
    const { id, force_clientpay_type: known } = client;
    const { force_clientpay_type = known } = await this.#readInfo(id);
    return force_clientpay_type === known ? client : this.#noteClientPay(client, force_clientpay_type);
  }

  /** Returns the client's latest details, or the given ones if they can't be loaded. */
  async readLatest(client: ClientModel): Promise<ClientModel> {
    const info = await this.#readInfo(client.id).catch(() => ({}));
    const latest = new ClientModel({ ...client, ...info });
    if (isEqual(latest, client)) return client;
    await this.updateInStorage(latest);
    return latest;
  }

  async #readInfo(client_id: string): Promise<Partial<ClientModel>> {
    return payloadOf(await lastValueFrom(this.hapiGet(ClientModel.GET_CLIENT_INFO_REQUEST, { client_id })));
  }

  #noteClientPay(
    client: ClientModel,
    force_clientpay_type: ClientModel['force_clientpay_type'],
  ): ClientModel {
    const { currentItem } = this.state.of(clientsState);
    const open = currentItem() ?? client;
    const latest = open.id === client.id ? open : client;
    const refreshed = this.setClientPaymentInfo(new ClientModel({ ...latest, force_clientpay_type }));
    if (latest === open) currentItem.set(refreshed);
    void this.updateInStorage(refreshed);
    return refreshed;
  }

  get #businessGateway(): string {
    return this.state.globalState.user().payment_gateway ?? '';
  }
}

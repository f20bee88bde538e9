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
import { type ClientGateway, gatewayOf, payTypeOf } from './client-gateway';
import { ClientList } from './client-list';
import { ClientModel } from './client.model';
import { numberToCall } from './phone';

const NO_GATEWAY = { gatewayName: 'Payment Integration', gatewayRoute: 'payment-integration' };

/** The business's clients: their list, the one who is open, and what all areas do with them. */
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

  /** Asks, deletes the client for good, and leaves for the list. */
  async onDelete(id: string | null | undefined): Promise<void> {
    if (!id) return;
    const page = location.pathname;
    const isRemoved = await this.remove({
      ask: {
        header: 'Remove Client',
        message:
          'This deletes the client and their statistics for good. Past sessions and payments stay in the books. ' +
          'To keep everything, leave the client inactive.',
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
    // The others of the family stand for themselves now.
    await this.refreshStorage();
    // Who has left meanwhile stays where they are.
    if (location.pathname === page) await this.#nav.navigateBack('/clients-list');
  }

  /** Removes a client or a family member. If money is owed for them, the service asks to confirm the sum. */
  async remove(write: Pick<Write, 'ask' | 'send' | 'ok' | 'refused'>): Promise<boolean> {
    const removed = await this.#write.runWrite({
      ...write,
      rule: 'result',
      questionIn: ({ owing, error, errors }) =>
        owing
          ? {
              header: 'Remove all the same?',
              message: String(error ?? errors),
              yes: 'Remove',
              no: 'Cancel',
              yesFields: { owing_seen: owing },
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

  /** Opens another client: what was loaded for the one before goes. */
  refreshCurrentClientManage(client: ClientModel): void {
    this.state.of(clientsState).currentItem.set(this.setClientPaymentInfo(client));
    this.state.forgetClient();
  }

  getClientPaymentGatway(gateway: string, client?: ClientModel): ClientGateway {
    return gatewayOf(gateway, client);
  }

  /** The client with the gateway that applies, its name and its page. */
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
   * Notes what the client has stored to pay with, as it was just loaded, in the open client and in the stored list. The
   * business's gateway decides: the client's own may be left over from a method that is gone. It can come late: what was
   * changed in the open client since then stays, and so does another client who is open by now.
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

  /** The same for a page that sells something: the client may have stored a card on their own phone by now. */
  async readClientPay(client: ClientModel): Promise<ClientModel> {
    const { id: client_id, force_clientpay_type: known } = client;
    const reply = await lastValueFrom(this.hapiGet(ClientModel.GET_CLIENT_INFO_REQUEST, { client_id }));
    const { force_clientpay_type = known } = payloadOf<Partial<ClientModel>>(reply);
    return force_clientpay_type === known ? client : this.#noteClientPay(client, force_clientpay_type);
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

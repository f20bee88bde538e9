/*
 * Runs the shared course of an editor page: open it from the navigation state, edit or sell, then
 * leave. The client in `sale` decides what `save` does: without one it merges the form into the
 * catalogue, and with one it assigns the service to that client. `ngOnEnter` has to run first, as
 * it fills the form, starts the sale and loads the choices. Subclasses supply the form, its
 * conversions and the requests, while this class keeps the order of questions, requests and
 * marking lists as stale.
 */
import { Directive, type WritableSignal, computed, inject, signal } from '@angular/core';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { type Observable, lastValueFrom } from 'rxjs';
import { RepeatTypes } from '@core/constants/repeat-types';
import { Choices } from '@core/data/choices';
import { rowsOf } from '@core/data/read-reply';
import { MergeService } from '@core/data/merge.service';
import type { Reply, ServerRecord } from '@core/data/reply';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { EditorPage } from '@core/page/editor-page';
import { EditedForm } from '@core/page/edited-form';
import type { ClientModel } from '@core/people/client.model';
import { PricePipe } from '@core/pipes/price.pipe';
import { fields } from '@core/records/fields';
import { markup } from '@core/records/markup';
import { Unanswered } from '@core/session/unanswered';
import { StateService } from '@core/state/state.service';
import type { FieldErrors } from '@core/ui/field/field-errors';
import { CatalogueService, KIND_TITLES } from '@app/catalogue/catalogue.service';
import { servicesState } from '@app/catalogue/catalogue.state';
import { PromoCodeService } from '@app/catalogue/promo-codes/promo-code.service';
import {
  STORE_FIELD_LABELS,
  STORE_FIELD_GROUPS,
  type SoldItem,
  canSellOnline,
  withKnownCodes,
} from '@app/catalogue/purchasing-control/sold-item';
import type { ServiceSale } from '@app/catalogue/sale/service-sale';
import { ServiceCateService } from '@app/catalogue/service-cate.service';
import { PaymentCategoryService } from '@app/finances/payment-category.service';
import { clientMethod } from '@app/gateways/gateways.state';
import { declinedNote } from './declined-note';
import { removalQuestion } from './removal-question';
import { type ClientItemsState, clientMemberships, clientPackages } from './packages.state';

addIcons({ informationCircleOutline });

/** The labels of the fields in both forms. */
const NAMES = {
  ...STORE_FIELD_LABELS,
  total_cost: 'Price',
  payment_amount: 'Price',
  count_sessions: 'Sessions',
  count_classes: 'Classes',
  package_term_count: 'Package duration',
  term_count: 'Membership duration',
  is_accumulate_membership: 'Unused sessions/classes',
};

interface Service {
  readonly id?: string;
  readonly count_sessions: number;
  readonly count_classes: number;
}

/**
 * Only a count of 0 or a missing one means no credits. Unlimited credits, stored as -1, count as
 * having some.
 */
export const hasNoCredits = ({ count_sessions, count_classes }: Service): boolean =>
  !count_sessions && !count_classes;

/**
 * The part of a data service that these pages use. `PackageService` has all three methods.
 */
interface Requests {
  saveService(service: object): Observable<Reply>;
  deleteService(id: string): Observable<Reply>;
  saveForClient(assignment: object): Observable<Reply>;
}

/** Base of the pages that add or edit a package or membership in the catalogue, or sell it to a client. */
@Directive()
export abstract class ServiceEditorPage<T extends Service & SoldItem> extends EditorPage {
  readonly #alert = inject(AlertService);
  readonly #catalogue = inject(CatalogueService);
  readonly #categories = inject(ServiceCateService);
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #paymentCategories = inject(PaymentCategoryService);
  readonly #pricePipe = inject(PricePipe);
  readonly #promoCodes = inject(PromoCodeService);
  readonly #unanswered = inject(Unanswered);
  protected readonly state = inject(StateService);
  protected readonly home = '/tabs/services';
  protected readonly periods = RepeatTypes.REPEAT_TYPES;

  /**
   * Also used as a key: for the navigation state, the catalogue's state and the `package_id` or
   * `membership_id` of a client's items. Its values have to match those names.
   */
  protected abstract readonly kind: 'package' | 'membership';
  protected abstract readonly requests: Requests;
  /**
   * At 0, saving to the catalogue asks for confirmation first.
   */
  protected abstract readonly price: WritableSignal<number>;
  /** If it has a client, the page sells the service instead of editing it. */
  protected abstract readonly sale: ServiceSale;
  protected abstract readonly errors: FieldErrors;

  /** Returns the form for a service, or for a new one in the category that is open in the catalogue. */
  protected abstract toForm(service?: object, openCategory?: string | null): T;
  /** Converts the form for the save request. */
  protected abstract toSave(form: T): ServerRecord;
  /** Groups of fields that only make sense together. */
  protected abstract readonly together: readonly (readonly string[])[];
  /**
   * `#assign` adds `held_seen` and the fields from `sell` after these, so they win if names clash.
   */
  protected abstract toAssign(client: ClientModel): ServerRecord;
  /** Runs after the service was sold. */
  protected abstract settle(client: ClientModel): Promise<void>;

  protected readonly paymentCategories = new Choices('payment categories', () =>
    this.#paymentCategories.getAllWithDefault(),
  );
  /**
   * `kind` has to be read inside the function. Subclass fields are set after those of this class,
   * so it is still undefined while this line runs.
   */
  protected readonly promoCodes = new Choices('promo codes', () => this.#promoCodes.getByService(this.kind));

  readonly #isReady = signal(false);
  readonly #edited = new EditedForm<T>('service', {
    opened: () => this.toForm(),
    // An existing service gives e.g. 'package/12'. A new one has no id and gives 'package/'.
    recordId: ({ id = '' }) => `${this.kind}/${id}`,
    isReady: this.#isReady,
    // Compares what would be sent instead of the raw form, so a field that `toSave` leaves out
    // doesn't count as an edit.
    comparedValues: (form) => withKnownCodes(this.toSave(form), this.promoCodes.rows()),
    // Selling a service to a client doesn't change it.
    isDiscardable: () => this.sale.client() !== null,
    // Wrapped in a function because the field `save` is assigned further down and is still
    // undefined here.
    save: () => this.save(),
  });
  readonly mayLeave = this.#edited.mayLeave;
  /**
   * `#isReady` stays false during a sale, so without the second condition a sale could never be
   * saved.
   */
  protected readonly canSave = computed(() => this.#isReady() || this.sale.client() !== null);
  protected readonly record = this.#edited.form;

  protected readonly title = computed(() => {
    if (this.sale.client()) return `Assign ${this.kind} to`;
    return `${this.record().id ? 'Edit' : 'Add'} ${this.kind}`;
  });
  protected readonly clientName = computed(() => this.sale.client()?.shownName ?? '');

  async ngOnEnter(): Promise<void> {
    const { state } = this.navParams;
    // The key itself has to be present, but its value may be undefined, which opens a form for a
    // new service. Without the key the page goes back at once.
    if (!state || !Object.hasOwn(state, this.kind)) {
      this.navParams.backRouter();
      return;
    }
    const { currentCategoryId } = this.state.of(servicesState)[this.kind];
    // Clears what an earlier visit left, so the page isn't ready until this visit's choices are
    // loaded.
    this.#isReady.set(false);
    this.#edited.begin(this.toForm(state[this.kind] as object | undefined, currentCategoryId()));
    // A new service is always edited: `isNew` passes null even if the state also holds a client.
    this.sale.start(state['isNew'] ? null : ((state['client'] as ClientModel | undefined) ?? null));
    // The form turns this off if the business no longer offers it, which isn't a change by the user.
    if (!this.sale.client() && !canSellOnline(this.record(), this.kind, this.state.globalState.user()))
      fields(this.#edited.opened).allow_purchase.set(false);
    // The promo codes have to be there before `#isReady` is set, because `comparedValues` reads
    // them.
    await this.#loader.during(() =>
      Promise.all([this.paymentCategories.load(), this.promoCodes.load(), this.sale.readClient()]),
    );
    if (this.sale.client()) return;
    this.#isReady.set(true);
  }

  /**
   * An arrow function, so it keeps `this` when it is handed on as a value.
   */
  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const client = this.sale.client();
    await (client ? this.#assign(client) : this.#saveService());
  };

  async #saveService(): Promise<void> {
    // Read once before the request, so that the request and the final message agree on whether the
    // service is new.
    const { id } = this.record();
    // Any answer but 'yes' stops here, before a request is made. The question about credits
    // belongs to the write below, so with no price and no credits this one comes first.
    if (!this.price() && (await this.#alert.ask(this.#noPriceQuestion())) !== 'yes') return;
    const message = `You haven't allocated any session or class credits for this ${this.kind}, is this okay?`;
    // `opened`, `typed` and `read` give the values at opening, those in the form and those stored
    // now. All pass through `toSave`, so they have the same shape and can be compared field by
    // field. A new service has nothing stored, so `read` is false.
    const saved = await this.#merges.save({
      ask: hasNoCredits(this.record()) ? { message } : undefined,
      form: this.#edited,
      opened: this.toSave(this.#edited.opened()),
      typed: this.toSave(this.record()),
      read:
        id !== undefined && (async () => this.toSave(this.toForm(await this.#catalogue.find(this.kind, id)))),
      // Sends what the merge hands over, which needn't be the same as `typed`.
      send: (service) => this.requests.saveService(service),
      adds: id ? undefined : this.kind,
      together: [...STORE_FIELD_GROUPS, ...this.together],
      names: NAMES,
      refused: `Cannot save ${this.kind}`,
      ignoresServiceText: true,
    });
    const title = KIND_TITLES[this.kind];
    // Without a result the page stays open, so the user can go on editing.
    if (saved) await this.#leave(id ? `${title} has been updated` : `New ${this.kind} has been created`);
  }

  #noPriceQuestion() {
    const verb = this.record().id ? 'update' : 'set';
    // The question is only asked when there is no price, so the amount is always 0.
    const price = this.#pricePipe.transform(0);
    const message = markup`Your ${this.kind} price is ${verb} to <b>${price}</b>, is this okay?`;
    return { header: 'Confirm price', message };
  }

  protected readonly remove = async (): Promise<void> => {
    // Both lists have to arrive before the question, which names the clients and classes in them.
    // They are read in parallel.
    const [holders, classes] = await this.#loader.duringVisit(() =>
      Promise.all([this.#readHolders(), this.#readClasses()]),
    );
    const removed = await this.store({
      ask: { message: removalQuestion(this.kind, holders, classes) },
      send: () => this.requests.deleteService(this.record().id ?? ''),
      rule: 'result',
      refused: `Cannot remove ${this.kind}`,
      ignoresServiceText: true,
    });
    if (removed) await this.#leave(`${KIND_TITLES[this.kind]} successfully removed`);
  };

  /** Always loads the list, as clients may have bought it since the page was opened. */
  async #readHolders(): Promise<readonly string[]> {
    const reply = await lastValueFrom(this.#categories.getActiveClients(this.kind, this.record().id ?? ''));
    // A client who has it twice gives the same name twice, which `removalQuestion` reduces to one.
    return rowsOf<{ readonly client_name?: string }>(reply).map(({ client_name = '' }) => client_name);
  }

  /** The names of classes that require it. */
  async #readClasses(): Promise<readonly string[]> {
    // No match, or a service without classes, gives an empty list, and the question then leaves
    // out its line about classes.
    const services: readonly { readonly id?: string; readonly classes?: readonly string[] }[] =
      await lastValueFrom(this.#catalogue.getAll(this.kind));
    return services.find(({ id }) => id === this.record().id)?.classes ?? [];
  }

  async #assign(client: ClientModel): Promise<void> {
    // Uses the list as it stands in the state, without loading it again. `held_seen` therefore
    // tells the service which items this page knew about.
    const { active } = this.state.of<ClientItemsState<object>>(
      this.kind === 'package' ? clientPackages : clientMemberships,
    );
    const { setting } = this.state.of(clientMethod);
    const holdings = active.items() as readonly ServerRecord[];
    // Looked up in `#unanswered` and also passed to `sell`. Both need the identical text, or a
    // lost reply wouldn't be recognised.
    const adds = `${this.kind} for ${client.shownName}`;
    // If the service has the id '5' and the client's items refer to '5', '5' and '8', the first
    // two are kept.
    const held = holdings.filter((service) => service[`${this.kind}_id`] === this.record().id);
    // The ids of the client's own items, not that of the catalogue service.
    const held_seen = held.map(({ id }) => id);
    // The first `retry_on` that isn't empty, or undefined if no item has one. It adds a note to
    // the question.
    const retryOn = held.map(({ retry_on }) => retry_on as string | undefined).find(Boolean);
    // If a reply was lost, the client may already have this one. The user is then asked another question.
    const isAsked = held_seen.length > 0 && !this.#unanswered.has(adds);
    const question = `This ${this.kind} has already been assigned to this client previously, do you wish to continue and add it anyway?`;
    const message = retryOn ? `${question}<br/><br/>${declinedNote(retryOn)}` : question;
    // `ask` is undefined if the client has none yet, or if a reply was lost. `held_seen` is sent
    // in either case, and `more` is spread last so that `sell` can add to the request or replace
    // fields.
    const assigned = await this.sale.sell(
      {
        adds,
        ask: isAsked ? { message } : undefined,
        ok: `Successfully assigned ${this.kind} to client${this.kind === 'package' ? this.sale.unpaidText() : ''}`,
        refused: `Unable to assign ${this.kind}`,
        ignoresServiceText: true,
      },
      (more) => this.requests.saveForClient({ ...this.toAssign(client), held_seen, ...more }),
    );
    if (!assigned) return;
    this.state.markMoneyChanged();
    // There may be new payments to collect at the gateway.
    for (const slice of [active, setting, this.state.of(servicesState)[this.kind]])
      this.state.markStale(slice);
    // The user may have moved on while the request ran. The lists are already marked stale by
    // then, so only settling and going back are skipped.
    if (!this.isOnTop()) return;
    await this.settle(client);
    this.#categories.onBackRoute(this.kind);
  }

  /**
   * The catalogue's list is marked before going back, so it is already known to be outdated when
   * it appears again.
   */
  async #leave(text: string): Promise<void> {
    this.state.markStale(this.state.of(servicesState)[this.kind]);
    this.toast.info(text);
    await this.back();
  }
}

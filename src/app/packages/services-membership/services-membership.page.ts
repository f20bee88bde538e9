import { Component, computed, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { RepeatTypes } from '@core/constants/repeat-types';
import { Choices } from '@core/data/choices';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { EditorPage } from '@core/page/editor-page';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { PricePipe } from '@core/pipes/price.pipe';
import { fields } from '@core/records/fields';
import { markup } from '@core/records/markup';
import { StateService } from '@core/state/state.service';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { PromoCodeService } from '@app/catalogue/promo-codes/promo-code.service';
import { ServicesPurchasingControl } from '@app/catalogue/purchasing-control/services-purchasing-control.component';
import { SaleDiscountComponent } from '@app/catalogue/sale/sale-discount.component';
import { ServiceCateService } from '@app/catalogue/service-cate.service';
import { PaymentCategoryService } from '@app/finances/payment-category.service';
import { type ClientMembershipModel, ServiceMembershipModel } from '../membership.model';
import { MembershipService } from '../membership.service';
import { hasNoCredits } from '../services-package/package-form';
import { missing, toAssign, toForm, toSave } from './membership-form';
import { MembershipSale } from './membership-sale';
import { MembershipSaleComponent } from './membership-sale.component';

addIcons({ informationCircleOutline });

/** Adds or changes a membership of the catalogue, or sells one to a client. */
@Component({
  selector: 'app-services-membership',
  imports: [
    FORM,
    EditorFrameComponent,
    IonIcon,
    MembershipSaleComponent,
    RetryComponent,
    SaleDiscountComponent,
    ServicesPurchasingControl,
  ],
  templateUrl: './services-membership.page.html',
})
export default class ServicesMembershipPage extends EditorPage {
  readonly #alert = inject(AlertService);
  readonly #business = inject(BusinessService);
  readonly #categories = inject(ServiceCateService);
  readonly #loader = inject(LoaderService);
  readonly #memberships = inject(MembershipService);
  readonly #paymentCategories = inject(PaymentCategoryService);
  readonly #price = inject(PricePipe);
  readonly #promoCodes = inject(PromoCodeService);
  protected readonly state = inject(StateService);
  protected readonly home = '/tabs/services';
  protected readonly periods = RepeatTypes.REPEAT_TYPES;
  protected readonly hasMinimalTerm = this.#business.isSpecialPaymentGateway();

  protected readonly record = signal(new ServiceMembershipModel());
  protected readonly membership = fields(this.record);
  protected readonly paymentCategories = new Choices('payment categories', () =>
    this.#paymentCategories.getAllWithDefault(),
  );
  protected readonly promoCodes = new Choices('promo codes', () =>
    this.#promoCodes.getByService(ServiceConstants.MEMBERSHIP_TYPE),
  );
  /** With a client the page sells the membership instead of changing it. */
  protected readonly sale = new MembershipSale(this.record, this.promoCodes.rows);
  protected readonly errors = new FieldErrors(() => ({
    ...missing(this.record(), this.hasMinimalTerm),
    assignDate: this.sale.client() !== null && this.sale.startFault(),
  }));
  protected readonly isFree = signal(false);

  protected readonly title = computed(() => {
    if (this.sale.client()) return 'Assign membership to';
    return `${this.record().id ? 'Edit' : 'Add'} membership`;
  });
  protected readonly clientName = computed(() => {
    const { first, last } = this.sale.client() ?? {};
    return [first, last].filter(Boolean).join(' ');
  });
  protected readonly termTitle = computed(
    () => RepeatTypes.REPEAT_TITLES[this.record().term_period ?? ''] ?? '',
  );
  protected readonly minimalTermUnit = computed(() =>
    this.#business.isIncludeDebitSuccess() ? 'month' : this.termTitle(),
  );

  async ngOnEnter(): Promise<void> {
    const { state } = this.navParams;
    if (!state || !('membership' in state)) {
      this.navParams.backRouter();
      return;
    }
    const { currentCategoryId } = this.state.servicesState.membership;
    this.record.set(toForm(state['membership'] as ServiceMembershipModel | undefined, currentCategoryId()));
    this.sale.start(state['isNew'] ? null : ((state['client'] as ClientModel | undefined) ?? null));
    const { id, payment_amount } = this.record();
    this.isFree.set(Boolean(id) && !payment_amount);
    await this.#loader.during(() => Promise.all([this.paymentCategories.load(), this.promoCodes.load()]));
  }

  protected changeStart(day: unknown): void {
    this.sale.startDate.set(String(day ?? ''));
    this.#showPeriods();
  }

  /** Changes how long it lasts, and with that the periods of a sale. */
  protected change(terms: Partial<ServiceMembershipModel>): void {
    this.record.update((membership) => new ServiceMembershipModel({ ...membership, ...terms }));
    if (this.sale.startDate()) this.#showPeriods();
  }

  protected changePeriod(term_period: string): void {
    this.change({ term_period, count_sessions_period: term_period, count_classes_period: term_period });
  }

  #showPeriods(): void {
    const fault = this.sale.startFault();
    if (fault) {
      this.errors.mark('assignDate', fault);
      this.toast.danger(fault);
    }
    void this.sale.showPeriods();
  }

  protected changeFree(isFree: boolean): void {
    if (isFree) this.membership.payment_amount.set(0);
    this.isFree.set(isFree);
  }

  protected changePrice(price: unknown): void {
    this.membership.payment_amount.set(price as number);
    this.isFree.set(!price);
  }

  protected readonly save = async (): Promise<void> => {
    if (!this.isComplete(this.errors)) return;
    const client = this.sale.client();
    await (client ? this.#assign(client) : this.#saveMembership());
  };

  async #saveMembership(): Promise<void> {
    const { id, payment_amount } = this.record();
    if (!payment_amount && (await this.#alert.ask(this.#noPriceQuestion())) !== 'yes') return;
    const message = "You haven't allocated any session or class credits for this membership, is this okay?";
    const saved = await this.store({
      ask: hasNoCredits(this.record()) ? { message } : undefined,
      send: () => this.#memberships.saveService(toSave(this.record())),
      refused: 'Cannot save membership',
      isOwnText: true,
    });
    if (saved) await this.#leave(id ? 'Membership has been updated' : 'New membership has been created');
  }

  #noPriceQuestion() {
    const verb = this.record().id ? 'update' : 'set';
    const message = markup`Your membership price is ${verb} to <b>${this.#price.transform(0)}</b>, is this okay?`;
    return { header: 'Confirm price', message };
  }

  protected readonly remove = async (): Promise<void> => {
    const removed = await this.store({
      ask: { message: 'Are you sure you want to remove this membership?' },
      send: () => this.#memberships.deleteService(this.record().id ?? ''),
      rule: 'result',
      refused: 'Cannot remove membership',
      isOwnText: true,
    });
    if (removed) await this.#leave('Membership successfully removed');
  };

  async #assign(client: ClientModel): Promise<void> {
    const { memberships } = this.state.clientsState.management;
    const held = memberships.active.items() as readonly ClientMembershipModel[];
    const message =
      'This membership has already been assigned to this client previously, do you wish to continue and add it anyway?';
    const assigned = await this.store({
      ask: held.some(({ membership_id }) => membership_id === this.record().id) ? { message } : undefined,
      send: () => this.#memberships.saveForClient(toAssign(this.record(), this.sale.agreed(client.id))),
      ok: 'Successfully assigned membership to client',
      refused: 'Unable to assign membership',
      isOwnText: true,
    });
    if (!assigned) return;
    this.state.markStale(memberships.active);
    this.state.markStale(this.state.servicesState.membership);
    if (this.isOnTop()) this.#categories.onBackRoute('membership');
  }

  async #leave(text: string): Promise<void> {
    this.state.markStale(this.state.servicesState.membership);
    this.toast.info(text);
    await this.back();
  }
}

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
import { ServicePackageModel } from '../package.model';
import { PackageService } from '../package.service';
import { hasNoCredits, missing, toAssign, toForm, toSave } from './package-form';
import { PackageSale } from './package-sale';
import { PackageSaleComponent } from './package-sale.component';

addIcons({ informationCircleOutline });

/** Adds or changes a package of the catalogue, or sells one to a client. */
@Component({
  selector: 'app-services-package',
  imports: [
    FORM,
    EditorFrameComponent,
    IonIcon,
    PackageSaleComponent,
    RetryComponent,
    SaleDiscountComponent,
    ServicesPurchasingControl,
  ],
  templateUrl: './services-package.page.html',
})
export default class ServicesPackagePage extends EditorPage {
  readonly #alert = inject(AlertService);
  readonly #business = inject(BusinessService);
  readonly #categories = inject(ServiceCateService);
  readonly #loader = inject(LoaderService);
  readonly #packages = inject(PackageService);
  readonly #paymentCategories = inject(PaymentCategoryService);
  readonly #price = inject(PricePipe);
  readonly #promoCodes = inject(PromoCodeService);
  protected readonly state = inject(StateService);
  protected readonly home = '/tabs/services';
  protected readonly periods = RepeatTypes.REPEAT_TYPES;

  protected readonly record = signal(new ServicePackageModel());
  protected readonly package = fields(this.record);
  protected readonly paymentCategories = new Choices('payment categories', () =>
    this.#paymentCategories.getAllWithDefault(),
  );
  protected readonly promoCodes = new Choices('promo codes', () =>
    this.#promoCodes.getByService(ServiceConstants.PACKAGE_TYPE),
  );
  /** With a client the page sells the package instead of changing it. */
  protected readonly sale = new PackageSale(this.record, this.promoCodes.rows);
  protected readonly errors = new FieldErrors(() =>
    this.sale.client() ? { ...missing(this.record()), ...this.sale.missing() } : missing(this.record()),
  );

  protected readonly isFree = signal(false);
  protected readonly hasTerm = signal(false);
  /** Comes back when a package is free no longer. */
  readonly #formerPrice = signal(0);

  protected readonly title = computed(() => {
    if (this.sale.client()) return 'Assign package to';
    return `${this.record().id ? 'Edit' : 'Add'} package`;
  });
  protected readonly clientName = computed(() => {
    const { first, last } = this.sale.client() ?? {};
    return [first, last].filter(Boolean).join(' ');
  });

  async ngOnEnter(): Promise<void> {
    const { state } = this.navParams;
    if (!state || !('package' in state)) {
      this.navParams.backRouter();
      return;
    }
    const { currentCategoryId } = this.state.servicesState.package;
    this.record.set(toForm(state['package'] as ServicePackageModel | undefined, currentCategoryId()));
    this.sale.start(state['isNew'] ? null : ((state['client'] as ClientModel | undefined) ?? null));
    const { id, total_cost, package_term_count } = this.record();
    this.isFree.set(Boolean(id) && !total_cost);
    this.hasTerm.set(package_term_count > 0);
    await this.#loader.during(() => Promise.all([this.paymentCategories.load(), this.promoCodes.load()]));
  }

  protected changeFree(isFree: boolean): void {
    const { total_cost } = this.package;
    if (isFree) this.#formerPrice.set(total_cost());
    total_cost.set(isFree ? 0 : this.#formerPrice());
    this.isFree.set(isFree);
  }

  protected changePrice(price: unknown): void {
    this.#formerPrice.set(0);
    this.package.total_cost.set(price as number);
    this.isFree.set(!price);
  }

  protected changeTerm(hasTerm: boolean): void {
    this.hasTerm.set(hasTerm);
    if (hasTerm) return;
    this.package.package_term_count.set(0);
    this.package.package_term_period.set(RepeatTypes.WEEKLY_NUM_TYPE);
  }

  protected readonly save = async (): Promise<void> => {
    if (!this.isComplete(this.errors)) return;
    const client = this.sale.client();
    await (client ? this.#assign(client) : this.#savePackage());
  };

  async #savePackage(): Promise<void> {
    const { id, total_cost } = this.record();
    if (!total_cost && (await this.#alert.ask(this.#noPriceQuestion())) !== 'yes') return;
    const message = "You haven't allocated any session or class credits for this package, is this okay?";
    const saved = await this.store({
      ask: hasNoCredits(this.record()) ? { message } : undefined,
      send: () => this.#packages.saveService(toSave(this.record())),
      refused: 'Cannot save package',
      isOwnText: true,
    });
    if (saved) await this.#leave(id ? 'Package has been updated' : 'New package has been created');
  }

  #noPriceQuestion() {
    const verb = this.record().id ? 'update' : 'set';
    const message = markup`Your package price is ${verb} to <b>${this.#price.transform(0)}</b>, is this okay?`;
    return { header: 'Confirm price', message };
  }

  protected readonly remove = async (): Promise<void> => {
    const removed = await this.store({
      ask: { message: 'Are you sure you want to remove this package?' },
      send: () => this.#packages.deleteService(this.record().id ?? ''),
      rule: 'result',
      refused: 'Cannot remove package',
      isOwnText: true,
    });
    if (removed) await this.#leave('Package successfully removed');
  };

  async #assign(client: ClientModel): Promise<void> {
    const { packages, paymentMethod } = this.state.clientsState.management;
    const message =
      'This package has already been assigned to this client previously, do you wish to continue and add it anyway?';
    const isHeld = packages.active.items().some(({ package_id }) => package_id === this.record().id);
    const assigned = await this.store({
      ask: isHeld ? { message } : undefined,
      send: () => this.#packages.saveForClient(toAssign(this.record(), this.sale.agreed(client.id))),
      ok: 'Successfully assigned package to client',
      refused: 'Unable to assign package',
      isOwnText: true,
    });
    if (!assigned) return;
    if (this.#business.isIncludeDebitSuccess()) this.state.markStale(paymentMethod.setting);
    this.state.markStale(packages.active);
    this.state.markStale(this.state.servicesState.package);
    if (!this.isOnTop()) return;
    await this.sale.pay(this.record().package_description);
    this.#categories.onBackRoute('package');
  }

  async #leave(text: string): Promise<void> {
    this.state.markStale(this.state.servicesState.package);
    this.toast.info(text);
    await this.back();
  }
}

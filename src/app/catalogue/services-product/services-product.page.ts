import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { ImageUploadActions } from '@core/constants/image-upload-actions';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { FileService } from '@core/photos/file.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { toDateTime } from '@core/records/days';
import { fields } from '@core/records/fields';
import { markup } from '@core/records/markup';
import { toBit } from '@core/records/numbers';
import { isNull } from '@core/records/texts';
import { EditorPage } from '@core/page/editor-page';
import { StateService } from '@core/state/state.service';
import { NumberControl } from '@core/ui/controls/number-control.component';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { FieldComponent } from '@core/ui/field/field.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { SwitchFieldComponent } from '@core/ui/field/switch-field.component';
import { PhotoControlComponent } from '@core/ui/photo-control/photo-control.component';
import { PaymentCategoryService } from '@app/finances/payment-category.service';
import { PaymentModal } from '@app/finances/payment-modal/payment-modal.component';
import { PaymentModel } from '@app/finances/payment.model';
import { ProductModel } from '../product.model';
import { ProductService } from '../product.service';
import type { PromoCodeModel } from '../promo-codes/promo-code.model';
import { PromoCodeService } from '../promo-codes/promo-code.service';
import { ServicesPurchasingControl } from '../purchasing-control/services-purchasing-control.component';
import { ServiceCateService } from '../service-cate.service';
import { ProductSale } from './product-sale';

/** Adds or changes a product of the catalogue, or sells one to a client. */
@Component({
  selector: 'app-services-product',
  imports: [
    EditorFrameComponent,
    FieldComponent,
    FormsModule,
    NumberControl,
    PhotoControlComponent,
    PricePipe,
    SafePipe,
    ServicesPurchasingControl,
    SwitchFieldComponent,
  ],
  templateUrl: './services-product.page.html',
})
export default class ServicesProductPage extends EditorPage {
  readonly #business = inject(BusinessService);
  readonly #categories = inject(ServiceCateService);
  readonly #files = inject(FileService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #paymentCategories = inject(PaymentCategoryService);
  readonly #price = inject(PricePipe);
  readonly #products = inject(ProductService);
  readonly #promoCodes = inject(PromoCodeService);
  protected readonly state = inject(StateService);
  protected readonly home = '/tabs/services';

  protected readonly record = signal(new ProductModel());
  protected readonly product = fields(this.record);
  protected readonly errors = new FieldErrors<'name' | 'product_price'>();
  protected readonly paymentCategories = signal<readonly { readonly id?: string; readonly name?: string }[]>(
    [],
  );
  protected readonly promoCodes = signal<readonly PromoCodeModel[]>([]);
  /** The client to whom the product is sold; none while the catalogue itself is edited. */
  protected readonly client = signal<ClientModel | null>(null);
  protected readonly sale = new ProductSale(this.record, this.promoCodes);
  /** The picture of a product that isn't saved yet. */
  readonly #picture = signal<string | undefined>(undefined);

  protected readonly title = computed(() => {
    const client = this.client();
    if (client) return `Assign product to ${client.first ?? ''} ${client.last ?? ''}`.trim();
    return `${this.record().id ? 'Edit' : 'Add'} product`;
  });
  protected readonly canPay = this.#business.trainerAllowed(
    TrainerConstants.MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION,
  );
  protected readonly storedMethod = computed(() => {
    const client = this.client();
    const method =
      client && !this.#business.isIncludePaysmart() && this.#business.getMethodTypeByClient(client);
    return method ? `(use stored ${method})` : '';
  });

  async ngOnEnter(): Promise<void> {
    const { state } = this.navParams;
    if (!state || !('product' in state)) {
      this.navParams.backRouter();
      return;
    }
    const client = state['isNew'] ? undefined : (state['client'] as ClientModel | undefined);
    this.client.set(client ?? null);
    this.#open(state['product'] as ProductModel | undefined);
    this.sale.isMakePayment.set(
      Boolean(this.canPay && client?.force_clientpay_type && this.record().product_price),
    );
    await this.#loadChoices();
  }

  #open(product = new ProductModel()): void {
    const category = this.state.servicesState.product.currentCategoryId();
    const ownCategory = category === ServiceConstants.OTHER_CATEGORY_ID ? '' : (category ?? '');
    this.record.set(
      new ProductModel({
        ...product,
        product_price: product.product_price || 0,
        payment_category_id: product.payment_category_id ?? '',
        service_category_id: product.id ? (product.service_category_id ?? '') : ownCategory,
      }),
    );
  }

  async #loadChoices(): Promise<void> {
    const [paymentCategories, promoCodes] = await this.#loader.during(() =>
      Promise.all([
        this.#paymentCategories.getAllWithDefault(),
        this.#promoCodes.getByService(ServiceConstants.PRODUCT_TYPE),
      ]),
    );
    this.paymentCategories.set(paymentCategories);
    this.promoCodes.set(promoCodes);
  }

  /** A top-up is paid in full: codes can't be used for it. */
  protected changeTopUp(isTopUp: boolean): void {
    this.product.increase_client_balance.set(isTopUp);
    this.product.disableAllowDisccount.set(isTopUp);
    if (!isTopUp) return;
    this.product.allowDiscount.set(false);
    this.product.allowLimitDisccountPerClient.set(false);
  }

  protected changePhoto(): void {
    const { id, photo } = this.record();
    void this.#files.openAvatarActionSheet(
      photo,
      ImageUploadActions.SET_PRODUCT_PHOTO,
      (shown, isSaved) => {
        this.product.photo.set(shown ?? '');
        if (isSaved) this.#markListStale();
      },
      id,
      (picture) => this.#picture.set(picture),
    );
  }

  protected save(): void {
    this.errors.clear();
    this.errors.require(this.record(), ['name']);
    if (isNull(this.record().product_price)) this.errors.mark('product_price');
    if (!this.isComplete(this.errors)) return;
    if (this.client()) void this.#assign();
    else void this.#saveProduct();
  }

  async #saveProduct(): Promise<void> {
    const { id, product_price } = this.record();
    if (!product_price && !(await this.#acceptsNoPrice())) return;
    const saved = await this.store({
      send: () => this.#products.saveService(this.#toSave()),
      refused: 'Unable to save product',
    });
    if (!saved) return;
    const picture = this.#picture();
    if (id) this.#leave('Product has been updated');
    else if (!picture) this.#leave('New product has been created');
    else {
      await this.#files.uploadImage({
        fileUri: picture,
        action: ImageUploadActions.SET_PRODUCT_PHOTO,
        clientId: String(saved['id']),
        // What went wrong with the photo has just been told, and must stay readable.
        callBack: (isStored) => this.#leave(isStored ? 'New product has been created' : ''),
      });
    }
  }

  async #acceptsNoPrice(): Promise<boolean> {
    const verb = this.record().id ? 'update' : 'set';
    const message = markup`Your product price is ${verb} to <b>${this.#price.transform(0)}</b>, is this okay?`;
    return (await this.alert.ask({ header: 'Confirm price', message })) === 'yes';
  }

  #toSave() {
    const product = this.record();
    const { id, name, description, product_price, payment_category_id, service_category_id } = product;
    const { allowDiscount, allowLimitDisccountPerClient, discounts_ids, allow_limit_discount } = product;
    const isLimited = allowDiscount && discounts_ids.length > 0 && allowLimitDisccountPerClient;
    return {
      id,
      name,
      description,
      product_price,
      increase_client_balance: toBit(product.increase_client_balance),
      allow_purchase: toBit(product.allow_purchase),
      discounts_ids: allowDiscount ? discounts_ids : null,
      allow_limit_discount: isLimited ? allow_limit_discount : 0,
      payment_category_id,
      service_category_id,
    };
  }

  protected async remove(): Promise<void> {
    const { id } = this.record();
    const isRemoved = await this.removeAfter('Are you sure you want to remove this product?', {
      send: () => this.#products.deleteService(id ?? ''),
      refused: 'Cannot remove product',
    });
    if (isRemoved) this.#leave('Product removed');
  }

  async #assign(): Promise<void> {
    const { id, name, description, product_price } = this.record();
    const code = this.sale.code();
    const custom_fields = { name, description, product_price, ...(code && { discount_id: code.id }) };
    const assigned = await this.store({
      send: () =>
        this.#products.saveForClient({ client_id: this.client()?.id, product_id: id, custom_fields }),
      ok: 'Product assigned',
      refused: 'Unable to assign product',
    });
    if (!assigned) return;
    this.#markListStale();
    if (this.sale.isMakePayment()) await this.#pay();
    this.#categories.onBackRoute('product', true);
  }

  async #pay(): Promise<void> {
    const _payment = new PaymentModel({
      client: this.client(),
      type_id: null,
      category_id: '',
      date: toDateTime(),
      amount: this.sale.cost(),
      notes: this.record().description,
    });
    const warning = "To use amount as a top-up 'credit' to the client's balance please create new payment";
    await this.#modal.openModal(PaymentModal, { _payment, allowSelectClient: false, warning });
  }

  #markListStale(): void {
    this.state.markStale(this.state.servicesState.product);
  }

  #leave(text: string): void {
    this.#markListStale();
    this.back();
    if (text) this.toast.info(text);
  }
}

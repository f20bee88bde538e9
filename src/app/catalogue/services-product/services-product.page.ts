/*
 * Runs one screen in two modes: with a client it sells the given product, and without one it adds
 * or edits it. Entering the page reads the navigation state, fills the form, settles the mode and
 * then loads the choices. Both modes work on one record signal, which the field signals, the error
 * checks and the sale share, and saving branches on whether the sale has a client. A successful
 * save, sale or removal marks the product list as stale before the page moves on.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { ImageUploadActions } from '@core/constants/image-upload-actions';
import { Choices } from '@core/data/choices';
import { MergeService } from '@core/data/merge.service';
import { LoaderService } from '@core/feedback/loader.service';
import { EditorPage } from '@core/page/editor-page';
import { EditedForm } from '@core/page/edited-form';
import type { ClientModel } from '@core/people/client.model';
import { FileService } from '@core/photos/file.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { fields } from '@core/records/fields';
import { markup } from '@core/records/markup';
import { StateService } from '@core/state/state.service';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { PhotoControlComponent } from '@core/ui/photo-control/photo-control.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { PaymentCategoryService } from '@app/finances/payment-category.service';
import { CatalogueService } from '../catalogue.service';
import { clientProducts, servicesState } from '../catalogue.state';
import { ProductModel } from '../product.model';
import { ProductService } from '../product.service';
import { PromoCodeService } from '../promo-codes/promo-code.service';
import {
  STORE_FIELD_LABELS,
  STORE_FIELD_GROUPS,
  canSellOnline,
  withKnownCodes,
} from '../purchasing-control/sold-item';
import { ServicesPurchasingControl } from '../purchasing-control/services-purchasing-control.component';
import { SaleDiscountComponent } from '../sale/sale-discount.component';
import { ServiceSale } from '../sale/service-sale';
import { ServiceCateService } from '../service-cate.service';
import { missing, unsavedPhotoOf, toAssign, toForm, toSave, withTopUp } from './product-form';

/** Adds or edits a product, or sells one to a client. */
@Component({
  selector: 'app-services-product',
  imports: [
    FORM,
    EditorFrameComponent,
    PhotoControlComponent,
    RetryComponent,
    SaleDiscountComponent,
    ServicesPurchasingControl,
  ],
  templateUrl: './services-product.page.html',
})
export default class ServicesProductPage extends EditorPage {
  readonly #catalogue = inject(CatalogueService);
  readonly #categories = inject(ServiceCateService);
  readonly #files = inject(FileService);
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #paymentCategories = inject(PaymentCategoryService);
  readonly #price = inject(PricePipe);
  readonly #products = inject(ProductService);
  readonly #promoCodes = inject(PromoCodeService);
  protected readonly state = inject(StateService);
  protected readonly serviceCategories = computed(() => this.state.of(servicesState).product.categories());
  protected readonly home = '/tabs/services';

  readonly #isReady = signal(false);
  /**
   * The callbacks use promoCodes, sale and save, which are initialised further down. They have to
   * stay functions that run after construction.
   */
  readonly #edited = new EditedForm('product', {
    opened: () => new ProductModel(),
    recordId: ({ id = '' }) => id,
    isReady: this.#isReady,
    // Codes are matched against the loaded promo codes and the unsaved photo is an entry of its
    // own, so both take part in the comparison beside the saved fields.
    comparedValues: (product) => [
      withKnownCodes(toSave(product), this.promoCodes.rows()),
      unsavedPhotoOf(product),
    ],
    // Selling a product to a client doesn't change it.
    isDiscardable: (): boolean => this.sale.client() !== null,
    save: () => this.save(),
  });
  readonly mayLeave = this.#edited.mayLeave;
  /**
   * The ready flag stays false for the whole of a sale, so the client has to enable the button
   * there. When editing, the button waits for the choices.
   */
  protected readonly canSave = computed(() => this.#isReady() || this.sale.client() !== null);
  protected readonly record = this.#edited.form;
  /**
   * These write to the record itself: setting the photo in changePhoto changes what save reads.
   */
  protected readonly product = fields(this.record);
  protected readonly errors = new FieldErrors(() => missing(this.record()));
  protected readonly paymentCategories = new Choices('payment categories', () =>
    this.#paymentCategories.getAllWithDefault(),
  );
  protected readonly promoCodes = new Choices('promo codes', () =>
    this.#promoCodes.getByService(ServiceConstants.PRODUCT_TYPE),
  );
  /** If there is a client, the page sells the product instead of editing it. */
  protected readonly sale = new ServiceSale(
    this.product.product_price,
    this.product.discounts_ids,
    this.promoCodes.rows,
  );

  /**
   * The client takes precedence over the id. An existing product reads "Assign product to ..."
   * with a client and "Edit product" without one.
   */
  protected readonly title = computed(() => {
    const client = this.sale.client();
    if (client) return `Assign product to ${client.shownName}`;
    return `${this.record().id ? 'Edit' : 'Add'} product`;
  });

  async ngOnEnter(): Promise<void> {
    const { state } = this.navParams;
    // The key must be present, but its value may be undefined. A state whose product is undefined
    // continues into toForm, while a state without the key goes back.
    if (!state || !('product' in state)) {
      this.navParams.backRouter();
      return;
    }
    const { currentCategoryId } = this.state.of(servicesState).product;
    // Clears a true value left by an earlier entry, so that saving an edit stays off while the
    // choices load again.
    this.#isReady.set(false);
    // The form has to be filled before the online selling check below, which reads the record and
    // may change the opened product.
    this.#edited.begin(toForm(state['product'] as ProductModel | undefined, currentCategoryId()));
    // A state marked as new starts without a client even if it names one. The client must be known
    // before the next check, which applies to editing only.
    this.sale.start(state['isNew'] ? null : ((state['client'] as ClientModel | undefined) ?? null));
    // The form turns this off if the business no longer offers it, which isn't a change by the user.
    if (
      !this.sale.client() &&
      !canSellOnline(this.record(), ServiceConstants.PRODUCT_TYPE, this.state.globalState.user())
    )
      fields(this.#edited.opened).allow_purchase.set(false);
    // The reads run side by side under one loader. If one rejected, the lines after it would not
    // run and the form would not become ready.
    await this.#loader.during(() =>
      Promise.all([this.paymentCategories.load(), this.promoCodes.load(), this.sale.readClient()]),
    );
    if (this.sale.client()) return;
    this.#isReady.set(true);
  }

  protected changeTopUp(isTopUp: boolean): void {
    this.record.update((product) => withTopUp(product, isTopUp));
  }

  /**
   * A photo that is only picked stays in the form and leaves the list as it is. For a new product,
   * #saveProduct uploads it once there is an id.
   */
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
      !id,
    );
  }

  /**
   * The check guards both modes, so neither a sale nor a product is sent while it fails.
   */
  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    await (this.sale.client() ? this.#assign() : this.#saveProduct());
  };

  /**
   * Hands the merge service the product as opened and as typed, both passed through toSave so that
   * they have the same shape. For an existing product it can also read the stored one. A new
   * product has nothing to read, so read is false.
   */
  async #saveProduct(): Promise<void> {
    // Taken before the save, so that the id still tells an edited product from a new one
    // afterwards. A falsy price, such as the number 0, brings up the question.
    const { id, product_price } = this.record();
    const picture = unsavedPhotoOf(this.record());
    const saved = await this.#merges.save({
      ask: product_price ? undefined : this.#noPriceQuestion(),
      form: this.#edited,
      opened: toSave(this.#edited.opened()),
      typed: toSave(this.record()),
      read:
        id !== undefined &&
        (async () => toSave(toForm((await this.#catalogue.find('product', id)) as ProductModel))),
      send: (product) => this.#products.saveService(product),
      together: STORE_FIELD_GROUPS,
      names: { ...STORE_FIELD_LABELS, product_price: 'Price', increase_client_balance: 'Top-up' },
      adds: id ? undefined : 'product',
      refused: 'Unable to save product',
      ignoresServiceText: true,
    });
    // Without a result the page stays open, no photo is uploaded and the list is not marked.
    if (!saved) return;
    if (id) await this.#leave('Product has been updated');
    else if (!picture) await this.#leave('New product has been created');
    else {
      // The upload needs the id from the reply, so it can't run before the save. The page leaves
      // whether or not the photo is stored, as the product exists by now.
      await this.#files.uploadImage({
        fileUri: picture,
        action: ImageUploadActions.SET_PRODUCT_PHOTO,
        clientId: String(saved.payload['id']),
        // If the photo failed, keep the error message on screen instead of showing another.
        callBack: (isStored) => this.#leave(isStored ? 'New product has been created' : ''),
      });
    }
  }

  /**
   * Formats 0 instead of the form's value, as it is only asked when the price is falsy.
   */
  #noPriceQuestion() {
    const verb = this.record().id ? 'update' : 'set';
    const message = markup`Your product price is ${verb} to <b>${this.#price.transform(0)}</b>, is this okay?`;
    return { header: 'Confirm price', message };
  }

  protected readonly remove = async (): Promise<void> => {
    const { id } = this.record();
    const removed = await this.store({
      ask: { message: 'Are you sure you want to remove this product?' },
      send: () => this.#products.deleteService(id ?? ''),
      rule: 'result',
      refused: 'Cannot remove product',
      ignoresServiceText: true,
    });
    if (removed) await this.#leave('Product removed');
  };

  /**
   * Fields that the sale adds are spread last, so they win over those from toAssign.
   */
  async #assign(): Promise<void> {
    const { client, code } = this.sale;
    const assigned = await this.sale.sell(
      {
        adds: `product for ${client()?.shownName}`,
        ok: `Product assigned${this.sale.unpaidText(this.record().increase_client_balance)}`,
        refused: 'Unable to assign product',
        ignoresServiceText: true,
      },
      (more) =>
        this.#products.saveForClient({ ...toAssign(this.record(), client()?.id, code()?.id), ...more }),
    );
    if (!assigned) return;
    this.#markListStale();
    this.state.markStale(this.state.of(clientProducts));
    // The sale has already happened, so the lists are marked before this check. If the user has
    // moved on, asking for payment or navigating would disturb another page.
    if (!this.isOnTop()) return;
    await this.sale.pay(
      this.record().description,
      "To use amount as a top-up 'credit' to the client's balance please create new payment",
    );
    this.#categories.onBackRoute('product');
  }

  #markListStale(): void {
    this.state.markStale(this.state.of(servicesState).product);
  }

  /**
   * An empty text skips the toast. The list is marked before going back, so it is already stale
   * when the page underneath shows.
   */
  async #leave(text: string): Promise<void> {
    this.#markListStale();
    if (text) this.toast.info(text);
    await this.back();
  }
}

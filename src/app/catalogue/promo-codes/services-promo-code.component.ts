/*
 * Popup form for one promo code, which it checks, saves and returns to its opener. The inputs are
 * bound to the fields of an edited form, and the main button calls save(), which validates, trims
 * and hands the opened and typed versions to the merge service. A successful save closes the popup
 * with the resulting code, while a validation error or a failed save keeps it open.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MergeService } from '@core/data/merge.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import type { ServiceType } from '../service-cate.service';
import { PromoCodeModel } from './promo-code.model';
import { PromoCodeService } from './promo-code.service';

/** Adds or edits a promo code. */
@Component({
  selector: 'app-services-promo-code-component',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame [title]="action() + ' promo code'" [answers]="answers()" [close]="leave">
      <app-field label="Promo Code" [hasError]="errors.has('promocode')">
        <input
          type="text"
          maxlength="255"
          autocomplete="off"
          autocapitalize="characters"
          spellcheck="false"
          [(ngModel)]="code.promocode"
          (ngModelChange)="errors.clear('promocode')"
        />
      </app-field>
      <app-field label="Discount (%)" [isShort]="true" [hasError]="errors.has('discount')">
        <app-number-control decimal="true" [model]="code.discount()" (modelChange)="changeDiscount($event)" />
      </app-field>
    </app-popup-frame>
  `,
})
export class ServicesPromoCodeComponent {
  readonly #merges = inject(MergeService);
  readonly #service = inject(PromoCodeService);
  readonly #toast = inject(ToastService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly promoCode: PromoCodeModel }>();
  readonly promoCode = input(new PromoCodeModel());
  readonly serviceType = input.required<ServiceType>();

  /**
   * Both are functions because they run later: the promoCode input isn't set yet while the fields
   * of the class are being initialised.
   */
  readonly #edited = new EditedForm('promo code', {
    opened: () => this.promoCode(),
    save: () => this.save(),
  });
  protected readonly code = fields(this.#edited.form);
  protected readonly errors = new FieldErrors<'promocode' | 'discount'>();
  protected readonly action = computed(() => (this.promoCode().id ? 'Edit' : 'Add'));
  protected readonly answers = computed<readonly PopupAnswer[]>(() => [
    { text: 'Back', act: () => this.leave() },
    { text: this.action(), act: () => this.save(), isMain: true },
  ]);

  /**
   * Closes without a result. If mayLeave() answers no, the popup stays open.
   */
  protected readonly leave = async (): Promise<unknown> =>
    (await this.#edited.mayLeave()) && this.handle.dismiss();

  protected changeDiscount(discount: number | string | null | undefined): void {
    // Number() turns null and an empty string into 0 and undefined into NaN. Both fail the range
    // check in save(), so an emptied field can't be saved.
    this.code.discount.set(Number(discount));
    this.errors.clear('discount');
  }

  protected async save(): Promise<void> {
    const { promocode, discount } = this.#edited.form();
    this.errors.clear();
    this.errors.require({ promocode }, ['promocode']);
    // Negated so that NaN fails too, as comparing it gives false. 100 and 12.5 pass; 0, -5 and
    // 100.5 don't.
    if (!(discount > 0 && discount <= 100)) this.errors.mark('discount');
    if (!this.errors.isClean) {
      this.#toast.danger(
        'Unable to add discount code, please enter correct "Promo code" and "Discount" value',
      );
      return;
    }
    // Has to come before the merge call, which reads the form again for typed; the text would
    // otherwise go along with its outer spaces.
    this.code.promocode.update((text) => text?.trim());
    const { id } = this.promoCode();
    // A new code has no stored version, so read is false. For an existing one, the function lets
    // the merge service fetch the stored code to compare with the opened and typed versions.
    const saved = await this.#merges.save({
      form: this.#edited,
      opened: this.#edited.opened(),
      typed: this.#edited.form(),
      read: id !== undefined && (() => this.#service.find(this.serviceType(), id)),
      send: (code) => this.#service.save(code, this.serviceType()),
      names: { promocode: 'Promo Code' },
      adds: id ? undefined : 'promo code',
      ok: 'Discount code has been enabled',
      refused: "Can't save promo code",
    });
    if (!saved) return;
    // An existing code keeps its id, and a new one takes new_item_id from the reply, as a string.
    const promoCode = new PromoCodeModel({ ...saved.record, id: id ?? String(saved.payload['new_item_id']) });
    await this.handle.dismiss({ dismissed: true, promoCode });
  }
}

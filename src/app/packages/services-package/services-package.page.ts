/*
 * Edits one package record, whether it is kept in the catalogue or sold to a client. The form
 * fields, the price and the sale are all built on the inherited record, and the errors, the
 * assignment and the payment text read its current value. A chosen client adds the sale's own
 * checks.
 */
import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { RepeatTypes } from '@core/constants/repeat-types';
import type { ClientModel } from '@core/people/client.model';
import { fields } from '@core/records/fields';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { RetryComponent } from '@core/ui/retry/retry.component';
import type { ServicePackageModel } from '@app/catalogue/package.model';
import { ServicesPurchasingControl } from '@app/catalogue/purchasing-control/services-purchasing-control.component';
import { PackageService } from '../package.service';
import { ServiceEditorPage } from '../service-editor-page';
import { ServicePriceComponent } from '../service-price.component';
import { missing, toAssign, toForm, toSave } from './package-form';
import { PackageSale } from './package-sale';
import { PackageSaleComponent } from './package-sale.component';

/** Adds or edits a package in the catalogue, or sells it to a client. */
@Component({
  selector: 'app-services-package',
  imports: [
    FORM,
    EditorFrameComponent,
    IonIcon,
    PackageSaleComponent,
    RetryComponent,
    ServicePriceComponent,
    ServicesPurchasingControl,
  ],
  templateUrl: './services-package.page.html',
})
export default class ServicesPackagePage extends ServiceEditorPage<ServicePackageModel> {
  protected readonly kind = 'package';
  protected readonly requests = inject(PackageService);

  /**
   * Initialisers run from top to bottom after those of the base class, so the record must come
   * from there, and this line has to stay above the price.
   */
  protected readonly package = fields(this.record);
  protected readonly price = this.package.total_cost;
  protected readonly sale = new PackageSale(this.record, this.promoCodes.rows);
  /**
   * Without a client only the package itself is checked. With one, the sale's messages are spread
   * last and win where both name the same field.
   */
  protected readonly errors = new FieldErrors(() =>
    this.sale.client() ? { ...missing(this.record()), ...this.sale.missing() } : missing(this.record()),
  );

  /**
   * Switching the term off resets the count to 0 and the period to its default, so a length
   * entered earlier doesn't stay in the record. Switching it on leaves both as they are.
   */
  protected changeTerm(hasTerm: boolean): void {
    this.package.hasTerm.set(hasTerm);
    if (hasTerm) return;
    this.package.package_term_count.set(0);
    this.package.package_term_period.set(RepeatTypes.WEEKLY_NUM_TYPE);
  }

  protected readonly together = [['package_term_count', 'package_term_period']];
  protected readonly toForm = toForm;
  protected readonly toSave = toSave;
  protected readonly toAssign = ({ id }: ClientModel) => toAssign(this.record(), this.sale.agreed(id));
  protected readonly settle = () => this.sale.pay(this.record().package_description);
}

import { Injectable } from '@angular/core';
import { CachedList } from '@core/data/cached-list';
import { PaymentCategoryModel } from './payment-category.model';

/** The categories that payments are sorted by. */
@Injectable({ providedIn: 'root' })
export class PaymentCategoryService extends CachedList<PaymentCategoryModel> {
  protected readonly code = PaymentCategoryModel.CODE;
  protected readonly record = PaymentCategoryModel;
  protected override readonly defaultEntry = PaymentCategoryModel.DEFAULT_CATEGORY;
}

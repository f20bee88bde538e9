/*
 * Lists the client's recurring payments from one of two sources. If the business uses Debitsuccess
 * or Paysmart, `method` loads that gateway's record; otherwise `list` pages through the rows of
 * the `dataloader` that the parent passes in. Neither loads by itself: the parent must call
 * `enter`, which starts the one that applies. A row opens its schedule for viewing only.
 */
import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { PagedList } from '@core/data/paged-list';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { isTrue } from '@core/records/numbers';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ClientsDebitsuccessIntegrationComponent } from '@app/client-payments/debitsuccess/clients-debitsuccess-integration.component';
import { ClientsPaysmartIntegrationComponent } from '@app/client-payments/paysmart/clients-paysmart-integration.component';
import { ClientsRecurringPaymentScheduleComponent } from '@app/finances/recurring/clients-recurring-payment-schedule.component';
import {
  type RecurringPayment,
  type SentRecurringPayment,
  toRecurringPayment,
} from '@app/finances/recurring/recurring-payment';
import { RecurringRowBodyComponent } from '@app/finances/recurring/recurring-row-body.component';
import { PAYMENTS_STEP } from '@app/gateways/gateway-requests';
import { OwnMethod } from '../payment-methods/own-method';

// Registers the icon when the module loads, so that `ion-icon` can find it by name when the rows
// are drawn.
addIcons({ chevronForward });

/** The signed-in client's recurring payments. Debitsuccess and Paysmart manage their own, so their cards show them. */
@Component({
  selector: 'app-recurring-payment-list',
  imports: [
    ClientsDebitsuccessIntegrationComponent,
    ClientsPaysmartIntegrationComponent,
    IonIcon,
    ListFrameComponent,
    PlainDirective,
    RecurringRowBodyComponent,
  ],
  templateUrl: './recurring-payment-list.component.html',
  styles: `
    :host {
      display: contents;
    }

    /* Aligns the amounts of rows without an icon with the others. */
    .money:last-child {
      margin-right: 25px;
    }
  `,
})
export class RecurringPaymentList {
  readonly #business = inject(BusinessService);
  readonly #modal = inject(ModalService);

  /** Loads the rows from an offset. */
  readonly dataloader = input.required<(offset: number) => Promise<readonly SentRecurringPayment[]>>();

  /**
   * Both flags are read once, when the component is created. A later change of the business's
   * settings doesn't switch the source of an existing list.
   */
  protected readonly isDebitSuccess = this.#business.isIncludeDebitSuccess();
  protected readonly isPaysmart = this.#business.isIncludePaysmart();
  /**
   * `true` makes the load ask Debitsuccess for its recurring payments, unless Paysmart applies.
   * Creating it for other businesses costs no request, as it loads on `enter`.
   */
  protected readonly method = new OwnMethod(true);
  protected readonly list = new PagedList<RecurringPayment>({
    // The input is read inside the function, at each load. Reading a required input while the
    // fields are initialized would throw, as the parent hasn't set it yet.
    load: async ({ offset }) => (await this.dataloader()(offset)).map(toRecurringPayment),
    pageSize: PAYMENTS_STEP,
  });
  /**
   * Rows may lack `actions`, hence the optional access.
   */
  protected readonly isOpenable = ({ actions }: RecurringPayment) => isTrue(actions?.is_active);

  /** Call this each time the page opens. */
  async enter(): Promise<void> {
    // The brackets matter: without them, `enter` would be called on `list` alone, and `stored`
    // would be awaited as a plain object without loading.
    await (this.isDebitSuccess || this.isPaysmart ? this.method.stored : this.list).enter();
  }

  protected async open(item: RecurringPayment): Promise<void> {
    await this.#modal.openModal(ClientsRecurringPaymentScheduleComponent, { item, viewOnly: true });
  }
}

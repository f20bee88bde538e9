/*
 * Asks for a payment category, shows the membership's payment periods and then sets up the
 * recurring payment. The categories load when the component starts, and the save button stays
 * disabled until they have arrived. A successful save closes the modal with a result that reports
 * changes, and for clients of one particular gateway it then opens the debit contract. A refused
 * save leaves the modal open, so the user can try again.
 */
import { Component, type OnInit, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import { Choices } from '@core/data/choices';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { PaymentCategoryService } from '@app/finances/payment-category.service';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import type { ClientMembershipModel } from '../client-membership.model';
import { MembershipPaymentScheduleEvents } from '../membership-periods/membership-payment-schedule-events.component';
import { MembershipService } from '../membership.service';

// Ion-icon finds an icon by name among the registered ones, so this has to run before the template
// asks for "information-circle-outline".
addIcons({ informationCircleOutline });

/** Sets up automatic payments for a client's membership from the stored payment method. */
@Component({
  selector: 'app-membership-setup-linked-payment-schedule-component',
  imports: [
    FORM,
    IonIcon,
    MembershipPaymentScheduleEvents,
    ModalFrameComponent,
    RetryComponent,
    SaveFooterComponent,
  ],
  template: `
    <app-modal-frame [title]="'Setup linked ' + setLinkedStr()" subtitle="payment schedule">
      <p class="info">
        <ion-icon name="information-circle-outline" />
        <span>
          Are you sure you want to Setup linked {{ setLinkedStr() }} payment schedule? We will charge client
          Card within Membership payment terms:
        </span>
      </p>
      <app-retry [lists]="[categories]" />
      <app-field label="Payment category" [isShort]="true" [isSelect]="true">
        <select id="setup-linked-form-payment-category" [(ngModel)]="categoryId">
          @for (category of categories.rows(); track category.id) {
            <option [value]="category.id" [plain]="category.name"></option>
          }
        </select>
      </app-field>
      <app-membership-payment-schedule-events [membership]="membership()" [client]="client()" />
      <app-save-footer slot="foot" [text]="title()" [disabled]="!categories.isLoaded()" [save]="save" />
    </app-modal-frame>
  `,
  styles: `
    /* On a narrow phone the name of some gateways needs a second line. */
    app-save-footer ::ng-deep .main-button {
      white-space: normal;
    }
  `,
})
export class MembershipSetupLinkedPaymentScheduleComponent implements OnInit {
  readonly #categories = inject(PaymentCategoryService);
  readonly #gateway = inject(PaymentGatewayService);
  readonly #memberships = inject(MembershipService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly isChanges: true }>();
  readonly membership = input.required<ClientMembershipModel>();
  readonly client = input.required<ClientModel>();
  /**
   * Names the payment method in the heading, the button text and both result messages. The caller
   * supplies it; the default is empty.
   */
  readonly setLinkedStr = input('');

  protected readonly title = computed(() => `Setup linked ${this.setLinkedStr()} payment schedule`);
  /**
   * The loader runs when load() is called, not here. The template also hands this object to the
   * retry component and reads its loaded state for the save button.
   */
  protected readonly categories = new Choices('payment categories', () =>
    this.#categories.getAllWithDefault(),
  );
  /**
   * Two-way bound to the select. The options carry category ids, so this holds an id and not a
   * name, and save sends it as it is.
   */
  protected readonly categoryId = signal('');

  ngOnInit(): void {
    // Not awaited, so the modal renders while the categories load.
    void this.categories.load();
  }

  protected readonly save = async (): Promise<void> => {
    // Both inputs and the category are read inside send, when the request is made. The result
    // decides whether the steps below run at all.
    const saved = await this.#writes.runWrite({
      send: () => this.#memberships.saveRecurringPayment(this.membership().id, this.categoryId()),
      ok: `Linked ${this.setLinkedStr()} payment schedule has been set up for the membership`,
      refused: `Unable to setup linked ${this.setLinkedStr()} payment schedule`,
      ignoresServiceText: true,
    });
    if (!saved) return;
    // Awaited before the contract opens, so that this modal is dismissed first. The result is
    // fixed here, whatever happens to the contract afterwards.
    await this.handle.dismiss({ dismissed: true, isChanges: true });
    // The client can still be read here, because an input signal keeps its last value after its
    // component is destroyed.
    if (this.client().paymentGateway === PaymentGatewayConstants.EZIDEBIT)
      await this.#gateway.openDebitContract(this.client());
  };
}

import { Component, computed, inject, input, linkedSignal, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { RepeatTypes } from '@core/constants/repeat-types';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { WriteService } from '@core/data/write.service';
import { BusinessService } from '@core/people/business.service';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PricePipe } from '@core/pipes/price.pipe';
import { fields } from '@core/records/fields';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { newRecurringTerm, periodsOf } from '@core/ui/recurring-term/recurring-term';
import { RecurringTermComponent } from '@core/ui/recurring-term/recurring-term.component';
import type { DebitsuccessForm } from '../client-gateway-settings';
import type { BuyItem, MembershipToPay, ClientPayResult } from '../client-pay';
import { BankEntryComponent } from '../entry/bank-entry.component';
import { CardEntryComponent } from '../entry/card-entry.component';
import { toInputFields } from '../entry/extra-fields';
import { ExtraFieldsComponent } from '../entry/extra-fields.component';
import { type PayMethod, isCard } from '../entry/pay-method';
import { GatewayRequests } from '../gateway-requests';
import { ProviderTermsComponent } from '../terms/provider-terms.component';
import { addedBy, buysItem, findErrors, toSave } from './debitsuccess-details';

addIcons({ informationCircleOutline });

const { WEEKLY_NUM_TYPE, FORTNIGHT_NUM_TYPE, WEEK4_NUM_TYPE, MONTHLY_NUM_TYPE } = RepeatTypes;
const MOBILE_MASK = '+0000 0000 0000 0000';

/** The fields for a client's payment method at Debitsuccess, and for the first payments that the business sets up. */
@Component({
  selector: 'app-payment-gateway-debitsuccess-controls-component',
  imports: [
    BankEntryComponent,
    CardEntryComponent,
    DateTimePipe,
    ExtraFieldsComponent,
    FORM,
    IonIcon,
    PricePipe,
    ProviderTermsComponent,
    RecurringTermComponent,
  ],
  templateUrl: './debitsuccess-controls.component.html',
})
export class PaymentGatewayDebitsuccessControlsComponent {
  readonly #gateway = inject(GatewayRequests);
  readonly #isClientApp = inject(StorageService).isClientApp();
  readonly #canCollectPayments =
    !this.#isClientApp &&
    inject(BusinessService).trainerAllowed(TrainerConstants.MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION);
  readonly #writes = inject(WriteService);

  readonly clientId = input.required<string>();
  readonly settings = input.required<DebitsuccessForm>();
  readonly isAdd = input(true);
  readonly membership = input<MembershipToPay>();
  readonly buyItem = input<BuyItem>();
  readonly method = model.required<PayMethod>();

  protected readonly dialCode = inject(StateService).globalState.user().dial_code;
  protected readonly mobileMask = MOBILE_MASK;
  protected readonly periods = periodsOf(
    WEEKLY_NUM_TYPE,
    FORTNIGHT_NUM_TYPE,
    WEEK4_NUM_TYPE,
    MONTHLY_NUM_TYPE,
  );

  /** "per week", or "" for one-off payments. */
  protected readonly each = computed(() => {
    const title = RepeatTypes.titleOf(this.buyItem()?.payment_period);
    return title && `per ${title}`;
  });
  protected readonly entry = fields(this.method);
  protected readonly isCard = computed(() => isCard(this.method()));
  protected readonly extraFields = linkedSignal(() =>
    toInputFields(this.settings().extraFields, MOBILE_MASK),
  );
  protected readonly isAccepted = signal(false);

  protected readonly canRecur = computed(
    () => this.isAdd() && this.#canCollectPayments && !this.membership(),
  );
  protected readonly isWithoutPayments = signal(false);
  protected readonly term = signal(newRecurringTerm(WEEKLY_NUM_TYPE));
  readonly #details = computed(() => ({
    clientId: this.clientId(),
    method: this.method(),
    extraFields: this.extraFields(),
    membershipId: this.membership()?.id,
    buyItem: this.buyItem(),
    recurring: this.canRecur() && !this.isWithoutPayments() ? this.term() : null,
  }));
  readonly errors = new FieldErrors(() => findErrors(this.#details(), this.isAccepted()));

  /** Whether the business can email the client a contract after saving. */
  readonly hasContract = computed(
    () => !this.#isClientApp && this.isAdd() && Boolean(this.membership() ?? this.#details().recurring),
  );

  /** Resolves to undefined if nothing was saved. */
  async onSave(): Promise<ClientPayResult | undefined> {
    if (!this.errors.check()) return undefined;
    const details = this.#details();
    const saved = await this.#writes.runWrite({
      adds: addedBy(details),
      send: () => this.#gateway.saveDebitsuccessCard(toSave(details), this.isAdd()),
      ok: 'Debitsuccess payment details have been saved',
    });
    return saved ? (buysItem(details) ? 'purchased' : 'stored') : undefined;
  }
}

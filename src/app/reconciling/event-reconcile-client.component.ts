/*
 * Holds a working record of one client's spot, changes it with the functions of the decision
 * module and sends the result. Each handler replaces the record, and the notes, deductions and
 * amounts are computed from it, so they follow without further calls. On saving, the record
 * becomes a request, a charge to the stored payment method is confirmed first, and the dialog
 * closes only once the request has succeeded.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { AlertService } from '@core/feedback/alert.service';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { LetterPipe, LetterPipeConstants } from '@core/pipes/letter.pipe';
import { PricePipe } from '@core/pipes/price.pipe';
import { fields } from '@core/records/fields';
import { markup } from '@core/records/markup';
import { StateService } from '@core/state/state.service';
import { FORM } from '@core/ui/form';
import { HelpTipDirective, showTip } from '@core/ui/help-tip/help-tip.directive';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { eventWords } from '@app/events/event.model';
import {
  type ServiceKind,
  amountPaid,
  setAttendance,
  sortedEntries,
  deduct,
  isChargeWaived,
  lacksCredit,
  payBy,
  payWithStoredMethod,
  paymentTypes,
  setCharged,
  setPrice,
  toRequest,
} from './decision';
import type { ReconcileClient } from './reconcile-client';
import { type Reconciliation, withDefaultAttendance } from './reconciliation';
import { creditsLeft } from './spot-texts';

addIcons({ informationCircleOutline });

export type ReconcileRequest = ReturnType<typeof toRequest>;

/** With more kinds of attendance than this, a select field replaces the segment. */
const MAX_SEGMENTS = 4;

/** Reconciles one client's spot: attendance, charge or deduction, and payment. Stays open if saving fails. */
@Component({
  selector: 'app-event-reconcile-client-component',
  imports: [FORM, HelpTipDirective, IonIcon, ModalFrameComponent, SaveFooterComponent, SegmentComponent],
  templateUrl: './event-reconcile-client.component.html',
  styleUrl: './event-reconcile-client.component.css',
})
export class EventReconcileClientComponent {
  /**
   * The result carries both the request as sent and the record it was built from. It is passed on
   * only after a successful save.
   */
  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly reconcileParams: ReconcileRequest;
    readonly client: ReconcileClient;
  }>();
  readonly #alert = inject(AlertService);
  readonly #letter = inject(LetterPipe);
  readonly #price = inject(PricePipe);
  protected readonly state = inject(StateService);

  readonly client = input.required<ReconcileClient>();
  readonly reconcile = input.required<Reconciliation>();
  readonly isClass = input(false);
  readonly isCancelled = input(false);
  readonly hideBookingPrices = input(false);
  /** As stored with the event. */
  readonly privateNote = input<string | null>();
  /** Sends the request. Resolves to whether it succeeded. */
  readonly send = input.required<(fields: ReconcileRequest) => Promise<boolean>>();

  /**
   * Can be edited like a signal, but starts afresh when the client or the cancelled state changes,
   * which discards the edits made until then.
   */
  protected readonly record = linkedSignal(() => withDefaultAttendance(this.client(), this.isCancelled()));
  protected readonly form = fields(this.record);
  protected readonly eventType = computed(() => eventWords(this.isClass()).mode);
  protected readonly subTitle = computed(
    () => `Reconcile ${this.eventType()}${this.isCancelled() ? ' (cancelled)' : ''}`,
  );

  /**
   * What the form offers to deduct. A spot paid when booking offers nothing, since neither a
   * credit nor a further payment is taken for it.
   */
  protected readonly deductions = computed(() => {
    const client = this.record();
    if (client.booked_paid) return [];
    const packages = {
      kind: 'package' as const,
      title: 'Package',
      isOn: client.use_package,
      isLocked: client.booked_package,
      chosen: client.client_package_id,
      services: client.packages.map((held) => ({
        held,
        name: held.package_name,
        renewal: held.renewal_note,
      })),
    };
    const memberships = {
      kind: 'membership' as const,
      title: 'Membership',
      isOn: client.use_membership,
      isLocked: client.booked_membership,
      chosen: client.membership_owing_id,
      services: client.memberships.map((held) => ({ held, name: held.membership_name, renewal: '' })),
    };
    // A kind without services is dropped. While one kind is switched on, the other is hidden: a
    // client with a package and a membership sees both, but only the package once that is
    // deducted.
    const offered = [packages, memberships].filter(({ services }) => services.length > 0);
    const used = offered.filter(({ isOn }) => isOn);
    return (used.length > 0 ? used : offered).map((deduction) => {
      // Finds nothing if no id is chosen or the client no longer holds that service. Name, renewal
      // and credit are then undefined, though the switch is still shown.
      const service = deduction.services.find(({ held }) => held.id === deduction.chosen);
      const credit = service && creditsLeft(service.held, this.isClass());
      return { ...deduction, name: service?.name, renewal: service?.renewal, credit };
    });
  });
  protected readonly isDeducted = computed(() => this.record().use_package || this.record().use_membership);

  protected readonly attendances = computed(() =>
    this.reconcile().attendance.map((key) => ({
      key,
      title: this.#letter.transform(key, LetterPipeConstants.CAPITAL_FIRT_LETTER),
    })),
  );
  /**
   * Up to 4 kinds of attendance still fit the segment; a fifth makes this false.
   */
  protected readonly isTrack = computed(() => this.attendances().length <= MAX_SEGMENTS);
  protected readonly isChargeWaived = computed(() => isChargeWaived(this.record()));
  protected readonly amountPaid = computed(() => amountPaid(this.record()));

  /** Users who can't see prices only see this part if the client paid when booking. */
  protected readonly showsMoney = computed(() => !this.hideBookingPrices() || this.record().booked_paid);
  /**
   * Empty if money is hidden, the balance is 0 or a credit is deducted. The sum is formatted
   * without its sign because the text writes it: a balance of -10 shows a minus and the price of
   * 10.
   */
  protected readonly balanceNote = computed(() => {
    const { client_balance: balance, booked_paid } = this.record();
    if (!this.showsMoney() || !balance || this.isDeducted()) return '';
    const sum = this.#price.transform(Math.abs(balance));
    if (balance < 0) return `Note: this client has an outstanding balance due of <strong>-${sum}</strong>`;
    const note = `Note: this client has a credit balance of <strong>+${sum}</strong>`;
    return booked_paid
      ? note
      : `${note}<br/>To deduct the amount from the credit balance, do not make a payment.`;
  });
  /**
   * Needs a balance of 0, while the balance note needs any other, so the two never appear
   * together.
   */
  protected readonly inCreditNote = computed(() => {
    const { in_credit, client_balance, booked_paid } = this.record();
    if (!in_credit || client_balance || booked_paid || this.isDeducted()) return '';
    const sum = this.#price.transform(in_credit);
    return `Note: this client is in credit of ${sum}<br/>If you wish to deduct the amount from this credit then un-tick the box below.`;
  });
  protected readonly paidNotice = computed(() =>
    this.record().in_credit ? "Already deducted from client 'in credit' value" : 'Client already paid online',
  );

  protected readonly types = computed(() => paymentTypes(this.record()));
  protected readonly typeTitle = computed(
    () => this.record().client_payment_types?.[this.record().payment_type] ?? '',
  );
  /**
   * The entries are sorted by id, compared as text, so "10" comes before "9". An empty name is
   * replaced only after sorting and doesn't affect the order.
   */
  protected readonly categories = computed(() =>
    sortedEntries(this.reconcile().payment_categories).map(([id, name]) => ({
      id,
      name: name || 'No Payment Category',
    })),
  );

  /** Only the account owner's record has this id. */
  readonly #isAdditionalTrainer = computed(() => !this.state.globalState.user().account_owner_trainer_id);
  /**
   * Both conditions must hold, so the account owner can still reconcile a client without credit.
   */
  protected readonly isDisallowReconcile = computed(
    () => this.#isAdditionalTrainer() && lacksCredit(this.record()),
  );

  constructor() {
    closeWithPage(this.handle);
  }

  /**
   * Either direction also switches off a new payment, so a credit and a payment are not taken
   * together. Switching off falls back to what the client booked with, or else to money.
   */
  protected onChangeDeduct(kind: ServiceKind, isOn: boolean): void {
    this.record.update((client) => deduct(client, kind, isOn));
  }

  /**
   * Changes only which service is meant. The id takes effect in the request only while the switch
   * of that kind is on.
   */
  protected choose(kind: ServiceKind, id: string): void {
    (kind === 'package' ? this.form.client_package_id : this.form.membership_owing_id).set(id);
  }

  /**
   * Works out the charge again, which also undoes a waiver: a client whose charge was waived as
   * missed is charged, or has the credit deducted, once marked as attended.
   */
  protected onAttendanceChange(attendance: string): void {
    this.record.update((client) => setAttendance(client, attendance));
  }

  protected onPriceChange(price: number): void {
    this.record.update((client) => setPrice(client, price));
  }

  /**
   * Waiving remembers whether a package or membership was in use, so that charging again can
   * restore it.
   */
  protected onChargeChange(isOn: boolean): void {
    this.record.update((client) => setCharged(client, isOn));
  }

  /**
   * Switching off chooses cash if the client has that type, and otherwise leaves the type empty.
   */
  protected onPayWithClientpayChange(isOn: boolean): void {
    this.record.update((client) => payWithStoredMethod(client, isOn));
  }

  protected onPaymentTypeChange(type: string): void {
    this.record.update((client) => payBy(client, type));
  }

  protected explain({ currentTarget }: Event): void {
    showTip(
      currentTarget as HTMLElement,
      "This client doesn't have enough credit, record a payment or assign packages/memberships with credits.",
    );
  }

  /**
   * The record is read once at the start, so the request and the result describe the same state
   * even if the form changes while the question or the request is pending.
   */
  protected readonly onReconcileClient = async (): Promise<void> => {
    const client = this.record();
    const reconcileParams = toRequest(client, this.reconcile().cost, this.privateNote() ?? '');
    // The stored method can be selected without anything being paid. The key "new-payment" is in
    // the request only if there is a payment, so the question is asked only when money would be
    // taken.
    const isCharging = client.clientpay_enabled && 'new-payment' in reconcileParams;
    // Any answer but "yes" leaves the dialog open with nothing sent.
    if (isCharging && (await this.#alert.ask(this.#chargeQuestion(client))) !== 'yes') return;
    if (await this.send()(reconcileParams))
      await this.handle.dismiss({ dismissed: true, reconcileParams, client });
  };

  /**
   * Takes the same amount that the request carries as its payment, which may include older debts
   * and so differ from the charge. The header capitalises the first letter: "card" becomes "Card".
   */
  #chargeQuestion({ firstlast, clientpay_text_type }: ReconcileClient) {
    const sum = this.#price.transform(this.amountPaid());
    return {
      header: markup`${clientpay_text_type?.replace(/^./, (first) => first.toUpperCase())} charge confirmation`,
      message: markup`This will make a payment using ${firstlast}'s ${clientpay_text_type} stored on file for the total amount of ${sum}, are you sure you want to do this?`,
    };
  }
}

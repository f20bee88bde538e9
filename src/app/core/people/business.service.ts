import { Injectable, inject } from '@angular/core';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { now, toTime } from '@core/records/clock';
import { readDecimal } from '@core/records/numbers';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';

/** The fields needed to tell whether an event is reconciled. */
export interface ReconcilableEvent {
  readonly date?: string | Date;
  readonly trainer_id?: string | null;
  readonly reconcile_status?: string | number | null;
  readonly was_reconciled?: boolean;
}

const RECONCILED = 2;
const CARD = 'card';
const BANK_ACCOUNT = 'bank account';

/** What the signed-in user is allowed to do, and which payment methods the business's gateway supports. */
@Injectable({ providedIn: 'root' })
export class BusinessService {
  readonly #storage = inject(StorageService);
  readonly #state = inject(StateService);

  /** Always true for the account owner. For permissions that restrict, use `isLimitedBy`. */
  trainerAllowed(key: string): boolean {
    const { trainer_id, trainer_permissions } = this.#storage.getUser();
    return !trainer_id || Boolean(trainer_permissions?.[key]);
  }

  /** The trainer's permissions, or null for the owner, who has all of them. */
  ownPermissions(): readonly string[] | null {
    const { trainer_id, trainer_permissions = {} } = this.#storage.getUser();
    return trainer_id ? Object.keys(trainer_permissions).filter((key) => trainer_permissions[key]) : null;
  }

  canChangePackagesAndMemberships(): boolean {
    const { CLIENTS_PERMISSION, CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION } = TrainerConstants;
    return [CLIENTS_PERMISSION, CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION].some((key) =>
      this.trainerAllowed(key),
    );
  }

  /** For permissions that restrict the user. They never apply to the owner. */
  isLimitedBy(key: string): boolean {
    return Boolean(this.#storage.getUser().trainer_id) && this.trainerAllowed(key);
  }

  /** Whether the user can edit events in this trainer's calendar. */
  isAllowTrainerEdit(trainerId: string | null | undefined): boolean {
    return this.trainerAllowed(
      this.#isOwn(trainerId)
        ? TrainerConstants.CALENDAR_OWN_EDIT_PERMISSION
        : TrainerConstants.CALENDAR_ALL_EDIT_PERMISSION,
    );
  }

  isAllowTrainerReconcile(trainerId: string | null | undefined): boolean {
    return this.trainerAllowed(
      this.#isOwn(trainerId)
        ? TrainerConstants.CALENDAR_OWN_RECONCILE_PERMISSION
        : TrainerConstants.CALENDAR_ALL_RECONCILE_PERMISSION,
    );
  }

  isReconciledStatus(status: unknown): boolean {
    return readDecimal(status) === RECONCILED;
  }

  isEventReconciled(event: ReconcilableEvent | null | undefined, checkRights = false): boolean {
    if (!event || !this.isReconciledStatus(event.reconcile_status)) return false;
    return !checkRights || this.isAllowTrainerReconcile(event.trainer_id);
  }

  /**
   * Stays true if reconciling was reopened because a client joined later. Everything else about the event
   * still can't be changed.
   */
  wasReconciled(event: ReconcilableEvent | null | undefined, checkRights = false): boolean {
    if (!event?.was_reconciled) return this.isEventReconciled(event, checkRights);
    return !checkRights || this.isAllowTrainerReconcile(event.trainer_id);
  }

  isAllowReconcile(event: ReconcilableEvent | null | undefined): boolean {
    if (!event?.date || this.isEventReconciled(event)) return false;
    return toTime(event.date) < now() && this.isAllowTrainerReconcile(event.trainer_id);
  }

  isIncludeStripe(): boolean {
    return this.#includes(Gateway.STRIPE);
  }

  isIncludeGocardless(): boolean {
    return this.#includes(Gateway.GOCARDLESS);
  }

  isIncludeEzidebit(): boolean {
    return this.#includes(Gateway.EZIDEBIT);
  }

  isIncludeDebitSuccess(): boolean {
    return this.#includes(Gateway.DEBITSUCCESS);
  }

  isIncludePaysmart(): boolean {
    return this.#includes(Gateway.PAYSMART);
  }

  isSpecialPaymentGateway(): boolean {
    return this.#gateway === Gateway.PAYSMART || this.#gateway === Gateway.DEBITSUCCESS;
  }

  /** The type of the client's stored payment method: "card", "bank account" or "" if there is none. */
  getMethodTypeByClient(client: { readonly force_clientpay_type?: string | null }): string {
    const type = client.force_clientpay_type;
    if (!type) return '';
    switch (this.#gateway) {
      case Gateway.STRIPE:
        return CARD;
      case Gateway.GOCARDLESS:
      case Gateway.PAYSMART:
        return BANK_ACCOUNT;
      case Gateway.STRIPE_GOCARDLESS:
        return type === Gateway.GOCARDLESS ? BANK_ACCOUNT : CARD;
      case Gateway.EZIDEBIT:
        return type === Gateway.CLIENT_EZIDEBIT_BANK_ACCOUNT_TYPE ? BANK_ACCOUNT : CARD;
      case Gateway.DEBITSUCCESS:
        return type === Gateway.CLIENT_DEBITSUCCESS_BANK_ACCOUNT_TYPE ? BANK_ACCOUNT : CARD;
      default:
        return '';
    }
  }

  /** The types of payment method that the business's gateway supports. */
  getMethodTypeByUser(): string {
    switch (this.#gateway) {
      case Gateway.STRIPE:
        return 'Card';
      case Gateway.GOCARDLESS:
      case Gateway.PAYSMART:
        return 'Bank Account';
      case Gateway.STRIPE_GOCARDLESS:
      case Gateway.EZIDEBIT:
      case Gateway.DEBITSUCCESS:
        return 'Card/Bank Account';
      default:
        return '';
    }
  }

  #isOwn(trainerId: string | null | undefined): boolean {
    return trainerId === this.#storage.getUser().trainer_id;
  }

  get #gateway(): string {
    return this.#state.globalState.user().payment_gateway ?? '';
  }

  #includes(gateway: string): boolean {
    return this.#gateway.toLowerCase().includes(gateway);
  }
}

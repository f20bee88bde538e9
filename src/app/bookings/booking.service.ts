/*
 * Turns the business's settings into signals that say what clients may book. Requesting and
 * booking a session exclude each other: `allow_clients_book_without_approval` decides between
 * them, and both need `enable_session_booking`. A separate function judges from a single booking's
 * permission whether the client has no way to pay.
 */
import { Injectable, computed, inject } from '@angular/core';
import { ClientSettingsConstants as Rule } from '@core/constants/client-settings.constants';
import { StateService } from '@core/state/state.service';
import type { BookingPermissionModel } from '@app/events/booking/booking-permission.model';

/** The bookings that the business allows. */
@Injectable({ providedIn: 'root' })
export class BookingService {
  readonly #state = inject(StateService);
  readonly #settings = computed(() => this.#state.globalState.clientSettings());

  /** Requests a session that the business then confirms. */
  readonly isAllowRequestSession = computed(() => {
    const { allow_clients_book_without_approval, disable_session_request, enable_session_booking } =
      this.#settings();
    return !allow_clients_book_without_approval && !disable_session_request && enable_session_booking;
  });
  readonly isAllowBookSession = computed(() => {
    const { allow_clients_book_without_approval, enable_session_booking } = this.#settings();
    return allow_clients_book_without_approval && enable_session_booking;
  });
  /** Whether clients can either request or book sessions. */
  readonly isSessionOffered = computed(
    () => (this.isAllowRequestSession() || this.isAllowBookSession()) && !this.#settings().hide_sessions,
  );
  readonly isAllowAvailableClasses = computed(() => this.#settings().enable_class_booking);

  readonly isNoWayToPay = isNoWayToPay;
}

/** Whether there is no way for the client to pay for this booking. */
export function isNoWayToPay(permission: BookingPermissionModel | null | undefined): boolean {
  // An unknown permission doesn't count as a lack of payment, so nothing is ruled out before it
  // has loaded.
  if (!permission) return false;
  const { free_booking, isNoPaymode, packages, memberships, payment } = permission;
  const isForCredits = permission.global_event_pay_options === Rule.BOOKING_PACKACE_MEMBERSHIP;
  // One package or one membership is enough. `packages` may be missing, but `memberships` must be
  // an object.
  const hasCredits = Boolean(packages?.length || memberships.list_of_client_memberships?.length);
  // There are two ways to fail: the booking takes credits and the client has none, or there is no
  // pay mode, the booking isn't free and there is no PayPal form.
  return (isForCredits && !hasCredits) || Boolean(isNoPaymode && !free_booking && !payment.paypalform);
}

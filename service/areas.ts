import { branding } from './accounts/brands.ts';
import { legalPages } from './accounts/legal.ts';
import { passwords } from './accounts/password.ts';
import { profile } from './accounts/profile.ts';
import { registration } from './accounts/register.ts';
import { rememberedAccounts } from './accounts/remembered.ts';
import { assessmentCodes } from './assessments/assessments.ts';
import { timeSlotArea } from './availability/time-slots.ts';
import { askAboutBookings, bookingsUnpaidAfter } from './booking-payments/unpaid-bookings.ts';
import { clientBooking } from './bookings/client-booking.ts';
import { clientCancelling } from './bookings/client-cancelling.ts';
import { clientSessions } from './bookings/client-sessions.ts';
import { clientEvents } from './calendar/client-event-lists.ts';
import { dashboard } from './calendar/dashboard.ts';
import { eventLists } from './calendar/event-lists.ts';
import { catalogueCategories } from './catalogue/categories.ts';
import { paymentCategoryCodes } from './catalogue/payment-categories.ts';
import { catalogueProducts } from './catalogue/products.ts';
import { cataloguePromoCodes } from './catalogue/promo-codes.ts';
import { catalogueTemplates } from './catalogue/templates.ts';
import { automaticPaymentsOf } from './client-payments/collecting.ts';
import { paymentReminders } from './client-payments/payment-reminders.ts';
import { recurring } from './client-payments/recurring.ts';
import { clientBookings } from './clients/bookings.ts';
import { clientSignup } from './clients/client-signup.ts';
import { clients } from './clients/clients.ts';
import { family } from './clients/family.ts';
import { noteCodes } from './clients/notes.ts';
import { personalInfo } from './clients/personal-info.ts';
import { clientSummary } from './clients/summary.ts';
import type { Area } from './core/area.ts';
import { demoCalendar } from './demo/calendar.ts';
import { cancelBookingCodes } from './event-editor/cancel-bookings.ts';
import { eventClashes } from './event-editor/clashes.ts';
import { eventCreditCodes } from './event-editor/event-credits.ts';
import { eventCodes } from './event-editor/event-editor.ts';
import { waitingLists } from './event-editor/manage-waiting-list.ts';
import { bookingReminders } from './events/booking-reminders.ts';
import { bookingRestrictions } from './events/booking-restrictions.ts';
import { inactiveClients } from './events/inactive-clients.ts';
import { locationsAndCategories } from './events/locations-and-categories.ts';
import { expenseCategoryCodes } from './expenses/categories.ts';
import { expenseCodes } from './expenses/expenses.ts';
import { clientPayments } from './finances/payments.ts';
import { transactions } from './finances/transactions.ts';
import { clientForms } from './forms/client-form.ts';
import { documentCodes } from './forms/documents.ts';
import { clientPaymethods } from './gateways/client-paymethods.ts';
import { debitsuccess } from './gateways/debitsuccess.ts';
import { ezidebit } from './gateways/ezidebit.ts';
import { gocardless } from './gateways/gocardless.ts';
import { pastPayments } from './gateways/past-payments.ts';
import { paypal } from './gateways/paypal.ts';
import { paysmart } from './gateways/paysmart.ts';
import { providerSettings } from './gateways/provider-settings.ts';
import { stripe } from './gateways/stripe.ts';
import { chargeCodes } from './invoices/charges.ts';
import { invoiceCodes } from './invoices/invoices.ts';
import { invoiceSettingsCodes } from './invoices/settings.ts';
import { invoicePaymentCodes } from './invoices/settling.ts';
import { messaging } from './messaging/messages.ts';
import { oneClientMessaging } from './messaging/one-client.ts';
import { nutritionOfClients } from './nutrition/assigning.ts';
import { foodCodes } from './nutrition/foods.ts';
import { nutritionPlanCodes } from './nutrition/plans.ts';
import { activeClients } from './packages/active-clients.ts';
import { membershipsOfClients } from './packages/client-memberships.ts';
import { packagesOfClients } from './packages/client-packages.ts';
import { soldServices } from './packages/sold-services.ts';
import { photos } from './people/photos.ts';
import { trainers } from './people/trainers.ts';
import { checkIn } from './reconciling/check-in.ts';
import { reconciling } from './reconciling/reconcile.ts';
import { attendanceCodes } from './reconciling/reconciled-clients.ts';
import { refunds } from './refunds/refund-payment.ts';
import { clientAreaSettings } from './settings/client-area.ts';
import { settings } from './settings/settings.ts';
import { payNow } from './shop/pay-now.ts';
import { purchases } from './shop/purchases.ts';
import { isStoreOpen, store } from './shop/store.ts';
import { assignedCodes } from './workouts/assigned.ts';
import { workoutsOfEvents } from './workouts/event-plans.ts';
import { exerciseCodes } from './workouts/exercises.ts';
import { historyCodes } from './workouts/history.ts';
import { ownExerciseCodes } from './workouts/own-exercises.ts';
import { planReading } from './workouts/plan-reading.ts';
import { planCodes } from './workouts/plans.ts';
import { programCodes } from './workouts/programs.ts';
import { recordingCodes } from './workouts/recording.ts';
import { restDayCodes } from './workouts/rest-days.ts';

/**
 * All requests that the service answers. To add an area, export its codes from a new file and add it to this list. Most
 * requests read and write one kind of record, such as the notes about a client (`clients/notes.ts`):
 *
 *     export const clientNotes = kind('client_note', { client_id: requiredClientId, note_body: longText });
 *
 *     const needs = TrainerConstants.CLIENTS_PERMISSION;
 *
 *     export const noteCodes: Area = {
 *       codes: {
 *         get_client_notes: { needs, get: ofClient(clientNotes) },
 *         client_note: { needs, ...writesTo(clientNotes, { idIn: 'note_id' }) },
 *       },
 *     };
 *
 * - `kind` defines how each field is read from a request, and the record's type follows from that. A change only affects
 *   fields that the request contains.
 * - Every code says who can use it (`Rights` in `core/area.ts`): `needs` is the required right, or `reads` and `writes`
 *   are one each. `[]` means every trainer, and `who` gives access to clients. A code with several actions uses `byMode`,
 *   with rights for each.
 * - `ofClient`, `ofEveryClient`, `writesTo` and `recordFor` check whether the user can see the client in a record's
 *   `client_id`. Call `clientFor(context, id)` for everything else that is about a client.
 * - Any other handler gets the request's fields and the context: the signed-in user and the records of their business. It
 *   returns the payload. A write that returns undefined answers `{success: true}`.
 * - `throw refuse('text')` shows the text to the user and undoes what the handler has written.
 * - Records are frozen: change them through their collection.
 */
export const areas: readonly Area[] = [
  activeClients,
  assessmentCodes,
  assignedCodes,
  attendanceCodes,
  bookingReminders,
  bookingRestrictions,
  branding,
  cancelBookingCodes,
  catalogueCategories,
  catalogueProducts,
  cataloguePromoCodes,
  catalogueTemplates,
  checkIn,
  clientAreaSettings({ isStoreOpen }),
  clientBooking,
  clientBookings,
  clientCancelling,
  clientEvents,
  clientForms,
  clientPaymethods,
  clientPayments,
  clients,
  clientSessions,
  clientSignup,
  clientSummary,
  dashboard,
  debitsuccess,
  demoCalendar,
  documentCodes,
  eventClashes,
  eventCreditCodes,
  // Before the events, as new ones depend on when their trainer is available.
  timeSlotArea,
  eventCodes,
  eventLists,
  exerciseCodes,
  expenseCategoryCodes,
  expenseCodes,
  ezidebit,
  family,
  foodCodes,
  gocardless,
  historyCodes,
  inactiveClients,
  chargeCodes,
  invoiceCodes,
  invoicePaymentCodes,
  invoiceSettingsCodes,
  legalPages,
  locationsAndCategories,
  membershipsOfClients({ askAboutBookings, automaticPaymentsOf, bookingsUnpaidAfter }),
  messaging,
  noteCodes,
  nutritionOfClients,
  nutritionPlanCodes,
  oneClientMessaging,
  ownExerciseCodes,
  packagesOfClients({ askAboutBookings }),
  passwords,
  pastPayments,
  paymentCategoryCodes,
  paymentReminders,
  payNow,
  paypal,
  paysmart,
  personalInfo,
  photos,
  planCodes,
  planReading,
  profile,
  programCodes,
  providerSettings,
  purchases,
  reconciling,
  refunds,
  recordingCodes,
  recurring,
  registration,
  rememberedAccounts,
  restDayCodes,
  settings,
  soldServices,
  store,
  stripe,
  trainers,
  transactions,
  waitingLists,
  workoutsOfEvents,
];

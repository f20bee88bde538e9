import { branding } from './accounts/brands.ts';
import { clientSignup } from './accounts/client-signup.ts';
import { legalPages } from './accounts/legal.ts';
import { passwords } from './accounts/password.ts';
import { profile } from './accounts/profile.ts';
import { registration } from './accounts/register.ts';
import { rememberedAccounts } from './accounts/remembered.ts';
import { activeClients } from './catalogue/active-clients.ts';
import { catalogueCategories } from './catalogue/categories.ts';
import { catalogueProducts } from './catalogue/products.ts';
import { bookingRestrictions } from './catalogue/booking-restrictions.ts';
import { cataloguePromoCodes } from './catalogue/promo-codes.ts';
import { catalogueTemplates } from './catalogue/templates.ts';
import { clientBookings } from './clients/bookings.ts';
import { clients } from './clients/clients.ts';
import { family } from './clients/family.ts';
import { noteCodes } from './clients/notes.ts';
import { clientSummary } from './clients/summary.ts';
import type { Area } from './core/area.ts';
import { clientPayments } from './finances/payments.ts';
import { clientForms } from './forms/client-form.ts';
import { unreadMessages } from './messaging/unread.ts';
import { soldServices } from './packages/sold-services.ts';
import { photos } from './people/photos.ts';
import { trainers } from './people/trainers.ts';
import { clientAreaSettings } from './settings/client-area.ts';
import { settingsLists } from './settings/lists.ts';
import { personalInfo } from './settings/personal-info.ts';
import { settings } from './settings/settings.ts';

/**
 * Everything that the service answers. A new area is a file that exports its codes, and a line in this list:
 *
 *     const reminders = (context: Context) => context.collection<Reminder>('reminder');
 *
 *     export const reminderCodes: Area = {
 *       codes: {
 *         reminders: { get: (request, context) => pageOf(reminders(context).all(), request) },
 *         reminder: {
 *           needs: TrainerConstants.CALENDAR_ALL_PERMISSION,
 *           ...writesTo<Reminder>({ records: reminders, values: (request) => ({ ... }) }),
 *         },
 *       },
 *     };
 *
 * - A handler gets the request's fields and the context: who asks, and the records of that person's business.
 *   What it returns is the payload; a write that returns nothing answers `{success: true}`.
 * - `throw refuse('text')` tells the user why not, and takes back what the handler had written.
 * - `who`, `writers`, `needs` and `writes` (`core/area.ts`) say who may ask. Clients may not, unless they do.
 *   `clientFor(context, id)` gives a client only to who may see them.
 * - `writesTo` checks the right to see the client whom a record names in `client_id`.
 * - Records are frozen: change them through their collection.
 */
export const areas: readonly Area[] = [
  activeClients,
  bookingRestrictions,
  branding,
  catalogueCategories,
  catalogueProducts,
  cataloguePromoCodes,
  catalogueTemplates,
  clientAreaSettings,
  clientBookings,
  clientForms,
  clientPayments,
  clients,
  clientSignup,
  clientSummary,
  family,
  legalPages,
  noteCodes,
  passwords,
  personalInfo,
  photos,
  profile,
  registration,
  rememberedAccounts,
  settings,
  settingsLists,
  soldServices,
  trainers,
  unreadMessages,
];

import { branding } from './accounts/brands.ts';
import { clientSignup } from './accounts/client-signup.ts';
import { passwords } from './accounts/password.ts';
import { profile } from './accounts/profile.ts';
import { registration } from './accounts/register.ts';
import { rememberedAccounts } from './accounts/remembered.ts';
import { activeClients } from './catalogue/active-clients.ts';
import { catalogueCategories } from './catalogue/categories.ts';
import { catalogueProducts } from './catalogue/products.ts';
import { cataloguePromoCodes } from './catalogue/promo-codes.ts';
import { catalogueTemplates } from './catalogue/templates.ts';
import { clientBookings } from './clients/bookings.ts';
import { clients } from './clients/clients.ts';
import { family } from './clients/family.ts';
import { noteCodes } from './clients/notes.ts';
import { clientSummary } from './clients/summary.ts';
import type { Area } from './core/area.ts';
import { clientForms } from './forms/client-form.ts';
import { unreadMessages } from './messaging/unread.ts';
import { photos } from './people/photos.ts';
import { trainers } from './people/trainers.ts';
import { clientAreaSettings } from './settings/client-area.ts';
import { settingsLists } from './settings/lists.ts';
import { settings } from './settings/settings.ts';

export const areas: readonly Area[] = [
  activeClients,
  branding,
  catalogueCategories,
  catalogueProducts,
  cataloguePromoCodes,
  catalogueTemplates,
  clientAreaSettings,
  clientBookings,
  clientForms,
  clients,
  clientSignup,
  clientSummary,
  family,
  noteCodes,
  passwords,
  photos,
  profile,
  registration,
  rememberedAccounts,
  settings,
  settingsLists,
  trainers,
  unreadMessages,
];

/*
 * Finds the stored brand that a request names, and replies with its look, settings and contact
 * details. The replies and the sign-on routes all look it up with `brandOf`, and each decides for
 * itself what an unknown name means: an empty reply, a refusal, the business's own details or no
 * businesses. A brand belongs to one business, and `businessIds` widens that to its locations.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import type { Area } from '../core/area.ts';
import type { Service } from '../core/context.ts';
import { FILES_PATH, ORIGIN_PLACEHOLDER } from '../core/files.ts';
import type { Business } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { pick, text } from '../core/values.ts';
import { CLIENT_AREA } from '../settings/client-area-record.ts';
import { addSignOn, SIGN_ON } from './sign-on.ts';

/** The colours, logo and settings of a business's own app. */
export interface Brand {
  readonly name: string;
  readonly business: string;
  /** Address of the logo from `Files`. */
  readonly logo: string;
  readonly main_color: string;
  readonly signin_fonts_color: string;
  readonly signin_background_color: string;
  readonly css_template: 'light' | 'dark';
  readonly sso_login_enabled: 0 | 1;
  readonly contact: readonly string[];
}

export const brands = (service: Service) => service.store.collection<Brand>('', 'brand');

/**
 * Only the requested name is put in lower case, so a brand has to be stored that way to be found:
 * "Acme" finds "acme".
 */
export function brandOf(service: Service, name: unknown): Stored<Brand> | undefined {
  const lowerCaseName = text(name).toLowerCase();
  return brands(service)
    .all()
    .find((brand) => brand.name === lowerCaseName);
}

/** Ids of the brand's business and all its locations. */
export function businessIds(service: Service, { business }: Brand): readonly string[] {
  return [business, ...service.accounts.businesses.get(business).locations];
}

/** The business's contact details as lines of markup. Empty if it has neither an address nor a phone number. */
export function contactOf({ address, city, zip, phone }: Business, title: string): readonly string[] {
  // Missing parts are dropped before joining, so an address without a city has no stray comma.
  const fullAddress = [address, city, zip].filter(Boolean).join(', ');
  const lines = [markup`${fullAddress}`, phone && markup`Phone: ${phone}`].filter(Boolean);
  return lines.length ? [markup`<b>${title}</b>`, ...lines] : [];
}

export const branding: Area = {
  codes: {
    load_branding_data: {
      who: 'anybody',
      get: (request, { service }) => {
        const brand = brandOf(service, request['brand_name']);
        if (!brand) return {};
        const area = service.store.setting(brand.business, 'client_area', CLIENT_AREA);
        // The logo loses the origin placeholder and starts at the files path. An address without
        // that prefix stays as it is.
        return {
          brand_pt_id: brand.business,
          signin_logo: brand.logo.replace(ORIGIN_PLACEHOLDER + FILES_PATH, FILES_PATH),
          ...pick(brand, 'main_color', 'signin_fonts_color', 'signin_background_color', 'css_template'),
          app_settings: pick(area, 'disallow_clients_signup'),
          sso_for_clients: pick(brand, 'sso_login_enabled'),
          has_pem_file: 1,
          brand_contact_info: brand.contact,
        };
      },
    },
    sso_setup_client_login: {
      who: 'anybody',
      get: (request, { service }) => {
        // An unknown brand and one with sign-on switched off get the same refusal.
        if (!brandOf(service, request['brand_name'])?.sso_login_enabled) throw refuse('Incorrect SSO URL');
        return {
          success: true,
          sso_url_redirect: `${ORIGIN_PLACEHOLDER}${SIGN_ON}/${text(request['brand_name']).toLowerCase()}`,
        };
      },
    },
    contact_info: {
      who: 'both',
      needs: [],
      // The fallback applies if no brand matches. A brand with an empty contact list still returns
      // that empty list.
      get: (request, { service, business }) =>
        brandOf(service, request['brand_name'])?.contact ?? contactOf(business, business.business_name),
    },
  },
  routes: (app, service) =>
    addSignOn(app, service, (name) => {
      // Tells sign-on which businesses the name covers.
      const brand = brandOf(service, name);
      return brand ? businessIds(service, brand) : [];
    }),
};

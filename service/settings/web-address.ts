import type { Context, Service } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import { text } from '../core/values.ts';
import { clientArea } from './client-area-record.ts';

/** Address of a business's client area on the web. */
const siteAddress = (webaddr: string) => `https://${webaddr}.korvanta.example.com`;
export const siteOf = (context: Context) => siteAddress(context.business.webaddr);

/** Where clients are told to look for the business: at its own site, if it has one. */
export const siteShown = (context: Context): string =>
  clientArea(context).website_custom_url || siteOf(context);

/** The name of a client area as it is kept, refused when another business has it. */
export function freeAddress(service: Service, name: unknown): string {
  const address = text(name).toLowerCase();
  if (!/^[a-z0-9][a-z0-9-]{2,62}$/.test(address)) {
    throw refuse('Your address is disallowed or invalid, please enter a minimum of 3 letters and/or numbers');
  }
  if (service.accounts.businesses.all().some(({ webaddr }) => webaddr === address)) {
    throw refuse('Sorry, this address is taken.');
  }
  return address;
}

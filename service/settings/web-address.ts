import type { Context, Service } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import { text } from '../core/values.ts';
import { clientArea } from './client-area-record.ts';

/**
 * The address of a business's client area. Browsers resolve all names ending in "localhost" to their own
 * machine.
 */
export const siteOf = ({ business, service }: Context) => `http://${business.webaddr}.${service.host}`;

/** Reads the name of a client area from what a client enters: the name itself or the whole address. */
export function areaIn(typed: unknown): string {
  const name = text(typed).toLowerCase();
  return /^(?:https?:\/\/)?(?:www\.)?([^./\s]+)\.\S+$/.exec(name)?.[1] ?? name;
}

/** The address given to clients: the business's own site, or else its client area. Empty if that is disabled. */
export function siteShown(context: Context): string {
  const { disabled, website_custom_url } = clientArea(context);
  return website_custom_url || (disabled ? '' : siteOf(context));
}

/** Returns the name of a client area as it is stored, or refuses if another business has it. */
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

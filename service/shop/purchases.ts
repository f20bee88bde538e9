/*
 * Shows clients what their account holds and lets them restart automatic payments that had
 * stopped. The summary combines packages, memberships and products, using list functions that are
 * built once and receive the context with each request. Both ways of resuming follow the same
 * pattern: find the holding, return quietly if there is nothing left to do, compare the price the
 * client saw with the current one, and only then change the record.
 */
import type { Area } from '../core/area.ts';
import { clientProducts } from '../catalogue/product-record.ts';
import { heldProduct } from '../catalogue/products.ts';
import type { Context } from '../core/context.ts';
import { byId, ofClient, recordFor } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import { numberOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { onAccountOf } from '../finances/account-of.ts';
import { linkMembership, runningMembership } from '../packages/membership-changes.ts';
import { canCollectAgain, isLinked } from '../packages/membership-periods.ts';
import { membershipWriter } from '../packages/membership-writer.ts';
import { packageWriter, restToCollect } from '../packages/package-writer.ts';
import { clientMemberships, clientPackages, HELD } from '../packages/records.ts';

// Purchases of the signed-in client's account. All members of a family can book with them.
const packages = byId(ofClient(clientPackages, packageWriter, HELD));
const memberships = byId(ofClient(clientMemberships, membershipWriter, HELD));
/**
 * Ownership is decided by onAccountOf here, unlike for the two lists above, which use the default
 * of ofClient.
 */
const products = byId(
  ofClient(
    clientProducts,
    (context) => {
      // Prepared once for each context and then applied to each product held.
      const write = heldProduct(context);
      // Keeps the first ten characters, the date without the time: 2026-03-10 from a value that
      // starts with it.
      return (holding) => ({ ...write(holding), assigned_date: holding.assigned.slice(0, 10) });
    },
    { isTheirs: onAccountOf },
  ),
);

/** Resumes automatic payments for a membership after its payment method was removed and another one added. */
function resumeMembershipPayments(request: Fields, context: Context): void {
  const holding = runningMembership(request, context);
  // A repeated request: the reply to the first one was lost.
  if (isLinked(holding)) return;
  if (!canCollectAgain(context, holding)) throw refuse('Please ask the business to set up these payments.');
  // The prices must match exactly. If the client saw 49 and the membership now costs 50, nothing
  // is linked, and the message states the new price.
  if (numberOf(request['price_seen']) !== holding.owing)
    throw refuse(`This membership now costs ${context.price(holding.owing)}. Please check it again.`);
  linkMembership(request, context);
}

/** Resumes automatic payments for the rest of a package. */
function resumePackagePayments(request: Fields, context: Context): void {
  const holding = recordFor(context, clientPackages, request['package_client_id']);
  // Also covers a repeated request: the first one sets was_collected to 0 below, so the second
  // ends here without an error.
  if (!holding.was_collected) return;
  const rest = restToCollect(context, holding);
  // A rest of 0 is refused as well, even if the client saw 0, since nothing is left to collect.
  if (!rest || numberOf(request['price_seen']) !== rest)
    throw refuse('The amount left to pay has changed. Please check it again.');
  // Both marks are cleared in one change, after the checks, so a refused request leaves the
  // package as it was.
  clientPackages(context).change(holding.id, { was_collected: 0, is_unsecured: 0 });
}

export const purchases: Area = {
  codes: {
    client_collect_package: { who: 'client', set: resumePackagePayments },
    client_collect_membership: { who: 'client', set: resumeMembershipPayments },
    client_get_store_summary: {
      who: 'client',
      // Packages and memberships are each read twice, once for the current ones and once with the
      // history mode. Products have no separate history.
      get: (_request, context) => ({
        packages: packages({}, context),
        packages_history: packages({ mode: 'history' }, context),
        memberships: memberships({}, context),
        memberships_history: memberships({ mode: 'history' }, context),
        products: products({}, context),
      }),
    },
  },
};

import type { Area } from '../core/area.ts';
import { clientProducts } from '../catalogue/product-record.ts';
import { heldProduct } from '../catalogue/products.ts';
import type { Context } from '../core/context.ts';
import { latestFirst, rowsById } from '../core/list.ts';
import { onAccountOf } from '../finances/whose-money.ts';
import { membershipWriter } from '../packages/membership-writer.ts';
import { packageWriter } from '../packages/package-writer.ts';
import { clientMemberships, clientPackages, isRunning } from '../packages/records.ts';

/** What the signed-in client has bought, or the family: all its members book with it. */
function boughtBy(context: Context): object {
  const isTheirs = onAccountOf(context, context.clientId ?? '');
  const [held, joined] = [
    clientPackages(context).where(isTheirs),
    clientMemberships(context).where(isTheirs),
  ];
  const isOver = (one: Parameters<typeof isRunning>[0]) => !isRunning(one);
  return {
    packages: rowsById(held.filter(isRunning).map(packageWriter(context))),
    packages_history: rowsById(held.filter(isOver).map(packageWriter(context))),
    memberships: rowsById(joined.filter(isRunning).map(membershipWriter(context))),
    memberships_history: rowsById(joined.filter(isOver).map(membershipWriter(context))),
    products: rowsById(
      latestFirst(clientProducts(context).where(isTheirs)).map((held) => ({
        ...heldProduct(context, held),
        id: held.id,
        assigned_date: held.assigned.slice(0, 10),
      })),
    ),
  };
}

export const purchases: Area = {
  codes: {
    client_get_store_summary: {
      who: 'client',
      get: (_request, context) => boughtBy(context),
    },
  },
};

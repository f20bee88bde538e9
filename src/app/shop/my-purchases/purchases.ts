/*
 * Converts the service's purchase reply into the typed groups that the purchases page shows. Each
 * named part of the reply goes through rowsIn, which makes an array of it, and then through the
 * card builder or model for its kind. A part that is missing or isn't an object becomes an empty
 * list, so even an empty reply gives a complete result.
 */
import { format, toDay } from '@core/records/days';
import { ProductModel } from '@app/catalogue/product.model';
import type { ClientPackageModel } from '@app/packages/client-package.model';
import { type ClientMembershipItemModel, membershipCards } from '@app/packages/membership-cards';
import { packageCards } from '@app/packages/package-cards';

/** A client's current and former packages or memberships. */
export interface Holdings<T> {
  readonly active: readonly T[];
  readonly history: readonly T[];
}

export interface Purchases {
  readonly packages: Holdings<ClientPackageModel>;
  readonly memberships: Holdings<ClientMembershipItemModel>;
  readonly products: readonly ProductModel[];
}

/** The service sends arrays or rows keyed by id. */
const rowsIn = (value: unknown): readonly object[] =>
  value && typeof value === 'object' ? Object.values(value) : [];

export function purchasesIn(sent: Readonly<Record<string, unknown>>): Purchases {
  const packages = (name: string, isActive: boolean) => packageCards(rowsIn(sent[name]), isActive);
  // Direct debit success is passed as false for current and former memberships alike.
  const memberships = (name: string, isActive: boolean) =>
    membershipCards(rowsIn(sent[name]), { isActive, isDebitSuccess: false });
  // Whether a holding is active depends on the part of the reply it arrived in, not on a field of
  // the row.
  return {
    packages: { active: packages('packages', true), history: packages('packages_history', false) },
    memberships: {
      active: memberships('memberships', true),
      history: memberships('memberships_history', false),
    },
    // Latest first, whatever the order of the ids.
    products: (rowsIn(sent['products']) as readonly { readonly assigned_date?: string }[])
      .toSorted((a, b) => String(b.assigned_date).localeCompare(String(a.assigned_date)))
      .map((row) => new ProductModel({ ...row, assigned: format('dd MMM yyyy', toDay(row.assigned_date)) })),
  };
}

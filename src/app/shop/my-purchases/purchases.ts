import { format, toDay } from '@core/records/days';
import { ProductModel } from '@app/catalogue/product.model';
import type { ClientPackageModel } from '@app/packages/client-package.model';
import { type ClientMembershipItemModel, membershipCards } from '@app/packages/membership-cards';
import { packageCards } from '@app/packages/package-cards';

/** What a client holds, and what they held once. */
export interface Held<T> {
  readonly active: readonly T[];
  readonly history: readonly T[];
}

export interface Purchases {
  readonly packages: Held<ClientPackageModel>;
  readonly memberships: Held<ClientMembershipItemModel>;
  readonly products: readonly ProductModel[];
}

/** The service sends lists, or the rows by their ids. */
const rowsIn = (value: unknown): readonly object[] =>
  value && typeof value === 'object' ? Object.values(value) : [];

export function purchasesIn(sent: Readonly<Record<string, unknown>>): Purchases {
  const packages = (name: string, isActive: boolean) => packageCards(rowsIn(sent[name]), isActive);
  const memberships = (name: string, isActive: boolean) =>
    membershipCards(rowsIn(sent[name]), { isActive, isDebitSuccess: false });
  return {
    packages: { active: packages('packages', true), history: packages('packages_history', false) },
    memberships: {
      active: memberships('memberships', true),
      history: memberships('memberships_history', false),
    },
    // What was bought just now comes first, in whatever order the ids stand.
    products: (rowsIn(sent['products']) as readonly { readonly assigned_date?: string }[])
      .toSorted((one, other) => String(other.assigned_date).localeCompare(String(one.assigned_date)))
      .map((row) => new ProductModel({ ...row, assigned: format('dd MMM yyyy', toDay(row.assigned_date)) })),
  };
}

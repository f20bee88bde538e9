export interface ReconciledClient {
  readonly client_name: string;
  readonly first?: string;
  readonly last?: string;
  readonly attendance: string;
  /** Attendance and payment, as markup. */
  readonly reconcile_title: string;
}

/** The reconciled clients. Amounts are removed for users who can't see prices. */
export function reconciledClients(
  { clients }: { readonly clients?: readonly ReconciledClient[] | null },
  isPriceHidden: boolean,
): readonly ReconciledClient[] {
  return (clients ?? []).map((client) => {
    const [first, last] = client.client_name.split(' ');
    const isHidden = isPriceHidden && client.reconcile_title.includes('charged');
    return { ...client, first, last, reconcile_title: isHidden ? '' : client.reconcile_title };
  });
}

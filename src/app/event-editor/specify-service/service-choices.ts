import type { ClientModel } from '@core/people/client.model';
import type { ServiceChoice } from '@app/events/event.service';

/** What a client could pay with, as the service tells it: packages and memberships under their ids. */
interface SentOffer {
  readonly packages?: Readonly<
    Record<string, { readonly package_name_f: string; readonly renewal?: string }>
  > | null;
  readonly memberships?: Readonly<Record<string, { readonly membership_name_f: string }>> | null;
  readonly client_package_id?: string | null;
  readonly membership_owing_id?: string | null;
}
export type SentOffers = Readonly<Record<string, SentOffer>>;

/** A package or membership to choose; its name is markup. */
interface HeldService {
  readonly id: string;
  readonly name: string;
  /** What its next credit brings about as the last one: "Then renews: …" */
  readonly renewal?: string;
}

export interface Offer {
  readonly packages: readonly HeldService[];
  readonly memberships: readonly HeldService[];
  /** What the service proposes. */
  readonly client_package_id?: string | null;
  readonly membership_owing_id?: string | null;
}

export interface Offers {
  /** By client; who holds nothing is not in it. */
  readonly byClient: Readonly<Record<string, Offer>>;
  /** How many clients hold nothing that could pay for the event: none, some, or all. */
  readonly without: 'none' | 'some' | 'all';
}

const NO_LIMIT = '-1 left from -1';

export function toOffers(sent: SentOffers): Offers {
  const all = Object.entries(sent).map(([client, offer]): [string, Offer] => [
    client,
    {
      packages: Object.entries(offer.packages ?? {}).map(([id, { package_name_f, renewal }]) => ({
        id,
        name: package_name_f,
        renewal,
      })),
      memberships: Object.entries(offer.memberships ?? {}).map(([id, { membership_name_f }]) => ({
        id,
        name: membership_name_f.replace(NO_LIMIT, 'unlimited'),
      })),
      client_package_id: offer.client_package_id,
      membership_owing_id: offer.membership_owing_id,
    },
  ]);
  const holding = all.filter(([, { packages, memberships }]) => packages.length + memberships.length > 0);
  const isMissing = holding.length < all.length;
  return {
    byClient: Object.fromEntries(holding),
    without: isMissing ? (holding.length ? 'some' : 'all') : 'none',
  };
}

/** What is chosen before anybody has: what the service proposes, else the first there is. Never two at once. */
export function firstChoice({ packages, memberships, ...named }: Offer): ServiceChoice {
  const client_package_id = named.client_package_id || packages[0]?.id || '';
  const membership_owing_id = named.membership_owing_id || memberships[0]?.id || '';
  const use_package =
    Boolean(named.client_package_id) || (!membership_owing_id && Boolean(client_package_id));
  const use_membership =
    !use_package &&
    (Boolean(named.membership_owing_id) || (packages.length === 0 && Boolean(membership_owing_id)));
  return { use_package, client_package_id, use_membership, membership_owing_id };
}

export type Choices = Readonly<Record<string, ServiceChoice>>;

export interface ClientChoice extends Offer {
  readonly client: ClientModel;
}

/** The clients who can choose, in the order of their ids. */
export const choosing = (
  byClient: Offers['byClient'],
  clients: readonly ClientModel[],
): readonly ClientChoice[] =>
  Object.keys(byClient)
    .sort()
    .flatMap((id) => {
      const [client, offer] = [clients.find((one) => one.id === id), byClient[id]];
      return client && offer ? [{ ...offer, client }] : [];
    });

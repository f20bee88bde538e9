import type { ClientModel } from '@core/people/client.model';
import { isTrue } from '@core/records/numbers';
import type { EventClientModel } from '@app/events/event.model';
import type { ServiceChoice } from '@app/events/event.service';

/** The packages and memberships a client could pay with, by id, as the service sends them. */
interface SentOffer {
  readonly packages?: Readonly<
    Record<string, { readonly package_name_f: string; readonly renewal?: string }>
  > | null;
  readonly memberships?: Readonly<Record<string, { readonly membership_name_f: string }>> | null;
  readonly client_package_id?: string | null;
  readonly membership_owing_id?: string | null;
}
export type SentOffers = Readonly<Record<string, SentOffer>>;

/** A package or membership. Its name is markup. */
interface HeldService {
  readonly id: string;
  readonly name: string;
  /** What happens if this uses the last credit: "Then renews: …" */
  readonly renewal?: string;
}

export interface Offer {
  readonly packages: readonly HeldService[];
  readonly memberships: readonly HeldService[];
  /** Suggested by the service. */
  readonly client_package_id?: string | null;
  readonly membership_owing_id?: string | null;
}

export interface Offers {
  /** By client id, without clients who have no packages or memberships. */
  readonly byClient: Readonly<Record<string, Offer>>;
  /** How many clients have no package or membership for this event. */
  readonly clientsWithoutCredits: 'none' | 'some' | 'all';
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
  const offers = all.filter(([, { packages, memberships }]) => packages.length + memberships.length > 0);
  const isMissing = offers.length < all.length;
  return {
    byClient: Object.fromEntries(offers),
    clientsWithoutCredits: isMissing ? (offers.length ? 'some' : 'all') : 'none',
  };
}

/** The default choice: the service's suggestion, or else the first package or membership if there is only one kind. */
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

export const renewalOf = ({ packages }: Offer, { client_package_id }: ServiceChoice): string | undefined =>
  packages.find(({ id }) => id === client_package_id)?.renewal;

export type Choices = Readonly<Record<string, ServiceChoice>>;

export const usesCredit = ({ use_package, use_membership }: ServiceChoice): boolean =>
  Boolean(use_package || use_membership);

/**
 * The credits used if the trainer specifies nothing. Clients are left out if they have both a package and a membership, or
 * if their package would be renewed, as that costs money.
 */
export const defaultCredits = (offers: Offers['byClient']): Choices =>
  Object.fromEntries(
    Object.entries(offers)
      .map(([client, offer]) => ({ client, offer, choice: firstChoice(offer) }))
      .filter(({ offer, choice }) => usesCredit(choice) && !(choice.use_package && renewalOf(offer, choice)))
      .map(({ client, choice }) => [client, choice]),
  );

/** Returns the credits that the trainer has used for these clients. What clients chose when booking stays. */
export const returnedCredits = (clients: readonly EventClientModel[]): Choices =>
  Object.fromEntries(
    clients
      .filter((client) => client.client_package_name || client.client_membership_name)
      .filter(({ is_booked }) => !isTrue(is_booked))
      .map(({ client_id }) => [client_id, {}]),
  );

export interface ClientChoice extends Offer {
  readonly client: ClientModel;
}

/** The clients with a choice, sorted by id. */
export const clientChoices = (
  byClient: Offers['byClient'],
  clients: readonly ClientModel[],
): readonly ClientChoice[] =>
  Object.keys(byClient)
    .sort()
    .flatMap((id) => {
      const [client, offer] = [clients.find((row) => row.id === id), byClient[id]];
      return client && offer ? [{ ...offer, client }] : [];
    });

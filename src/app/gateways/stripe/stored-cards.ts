import type { ServerRecord } from '@core/data/reply';
import { isTrue } from '@core/records/numbers';
import { cardImage } from '../card-brand';
import type { CardToken } from './stripe.service';

export interface StoredCard {
  readonly id: string;
  readonly picture: string;
  readonly last4: string;
  readonly expiry: string;
}

export interface StoredCards {
  /** The default card, from which payments are collected. */
  readonly primary?: StoredCard;
  readonly others: readonly StoredCard[];
}

const cardsIn = ({ cards }: ServerRecord) => (Array.isArray(cards) ? (cards as readonly ServerRecord[]) : []);

export const hasCards = (data: ServerRecord): boolean => cardsIn(data).length > 0;

/** Whether a card that the user entered is already stored. */
export const hasCard = (data: ServerRecord, { last4, exp_month, exp_year }: NonNullable<CardToken['card']>) =>
  cardsIn(data)
    .map(toCard)
    .some(
      (card) => card.last4 === last4 && card.expiry === `${String(exp_month).padStart(2, '0')}/${exp_year}`,
    );

/** Reads the cards from the provider's record. If several are marked as the default, the last one is. */
export function storedCards(data: ServerRecord): StoredCards {
  const sent = cardsIn(data);
  const primary = sent.findLast((card) => isTrue(card['is_default']));
  return {
    primary: primary && toCard(primary),
    others: sent.filter((card) => card !== primary).map(toCard),
  };
}

function toCard(card: ServerRecord): StoredCard {
  const textOf = (...names: readonly string[]) => String(names.map((name) => card[name]).find(Boolean) ?? '');
  const month = textOf('card_exp_month', 'exp_month').padStart(2, '0');
  return {
    id: textOf('id'),
    picture: cardImage(textOf('card_brand')),
    last4: textOf('card_last4', 'ccnumber'),
    expiry: `${month}/${textOf('card_exp_year', 'exp_year')}`,
  };
}

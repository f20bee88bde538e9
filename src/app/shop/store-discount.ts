import { addMoney, percentOff } from '../core/records/money.ts';

interface Prices {
  readonly price: number;
  /** The price of a whole membership paid upfront. Null if that isn't offered. */
  readonly membership_full_cost?: number | null;
}

/** Applies a discount to the full prices, so applying the same code twice changes nothing. */
export function discounted({ price, membership_full_cost: fullCost }: Prices, percent: number) {
  const total = percentOff(price, percent);
  const totalFullCost = fullCost ? percentOff(fullCost, percent) : null;
  return {
    total,
    discountPrice: addMoney(price, -total),
    totalFullCost,
    discountFullCost: fullCost && totalFullCost !== null ? addMoney(fullCost, -totalFullCost) : null,
  };
}

import { addMoney, percentOff } from '../core/records/money.ts';

interface Prices {
  readonly price: number;
  /** What a membership costs who pays all of it at once; nothing when it offers that to nobody. */
  readonly membership_full_cost?: number | null;
}

/** What a discount of so many per cent makes of the prices, always from the full ones: the same code twice changes nothing. */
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

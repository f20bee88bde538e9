/*
 * Checks how recorded payments become chart data: the limit of twelve entries, the reversed order,
 * and the removal of months without a positive amount.
 */
import { paymentMonths } from './business-report';

describe('paymentMonths', () => {
  it('returns the last twelve months with payments, earliest first', () => {
    const months = Array.from({ length: 14 }, (_, ago) => new Date(2026, 2 - ago, 1));
    const recorded = Object.fromEntries(
      months.map((month, ago) => [
        `${month.getFullYear()}-${String(month.getMonth() + 1).padStart(2, '0')}`,
        ago < 2 ? '0.00' : `${ago},250.50`,
      ]),
    );
    // Fourteen months go in, from March 2026 backwards. The limit makes April 2025 the earliest,
    // and the two latest months have no payments, so ten remain.
    const { values, labels } = paymentMonths(recorded);
    expect(labels).toHaveLength(10);
    expect([labels[0], values[0]]).toEqual(['Apr 2025', 11_250.5]);
    expect([labels.at(-1), values.at(-1)]).toEqual(['Jan 2026', 2250.5]);
  });

  it.each([[undefined], [{}], [{ '2026-03': '0.00', '2026-02': '-20.00', '2026-01': '' }]])(
    'has nothing to show of %j',
    (recorded) => expect(paymentMonths(recorded)).toEqual({ values: [], labels: [] }),
  );
});

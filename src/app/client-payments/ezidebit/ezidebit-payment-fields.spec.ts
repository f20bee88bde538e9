/*
 * Checks that the explanation of a refund is taken from the icon's markup only when the row has a
 * refund and the icon is the right one.
 */
import { ezidebitPaymentFields } from './ezidebit-payment-fields';

const ICON = '<i class="fa fa-undo" title="" data-original-title="Refunded on 3 May"></i>';

it.each([
  ['is explained by the icon beside the amount', `$5 ${ICON}`, { amount: 5 }, 'Refunded on 3 May'],
  ["isn't explained without the refund itself", `$5 ${ICON}`, undefined, undefined],
  ["isn't explained without the icon", '$5', { amount: 5 }, undefined],
  ["isn't explained by another icon", `$5 ${ICON.replace('fa-undo', 'fa-info')}`, { amount: 5 }, undefined],
])('a refund %s', (_, amount, refund_data, refunded_tooltip) => {
  const explained = refunded_tooltip && { refund_data, refunded_tooltip };
  // `toEqual` ignores undefined fields, so the missing `status_tooltip` and `is_deleteable`
  // needn't be listed.
  expect(ezidebitPaymentFields({ amount, refund_data, status: 'refunded' })).toEqual({
    is_ezidebit: true,
    status: 'refunded',
    ...(explained || {}),
  });
});

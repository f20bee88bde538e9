export class PaymentTypeConstants {
  static readonly CODE = 'paymentstypes';
  static readonly DEFAULT = { value: null, title: 'No payment type' } as const;

  /** Those that a payment provider takes from what the client has stored there; all others are written down by hand. */
  static readonly CLIENT_PAY_TYPES: readonly string[] = [
    'stripe',
    'ezidebit_credit_card',
    'ezidebit_direct_debit',
    'debitsuccess_credit_card',
    'debitsuccess_direct_debit',
    'gocardless',
    'paysmart_credit_card',
    'paysmart_direct_debit',
    'sepa',
    'credit card',
    'direct debit',
  ];
}

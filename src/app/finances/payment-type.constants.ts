export class PaymentTypeConstants {
  static readonly CODE = 'paymentstypes';
  static readonly DEFAULT = { value: null, title: 'No payment type' } as const;

  /** Types that a provider collects from a stored card or bank account. Others are recorded by hand. */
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
  static readonly PENDING_STATUS = 'pending';

  /** Once taken, the date, amount and type can't be edited, as the provider has them on record. */
  static readonly NOT_ALLOW_EDIT_AMOUNT: readonly string[] = [
    'stripe',
    'credit card',
    'ezidebit_direct_debit',
    'ezidebit_credit_card',
    'debitsuccess_credit_card',
    'paysmart_credit_card',
    'gocardless',
  ];
  static readonly NOT_ALLOW_DELETE: readonly string[] = ['ezidebit_credit_card', 'debitsuccess_credit_card'];
  static readonly REFUNDABLE: readonly string[] = ['stripe', 'gocardless'];
}

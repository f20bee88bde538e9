/** The names of payment providers, and the requests and values used with them. */
export class PaymentGatewayConstants {
  static readonly STRIPE = 'stripe';
  static readonly GOCARDLESS = 'gocardless';
  /**
   * One value for two providers. A comparison with 'stripe' or 'gocardless' doesn't match it, so
   * code that asks whether one of them is in use has to test for this value too.
   */
  static readonly STRIPE_GOCARDLESS = 'stripe_and_gocardless';
  static readonly DEBITSUCCESS = 'debitsuccess';
  static readonly EZIDEBIT = 'ezidebit';
  static readonly PAYSMART = 'paysmart';
  static readonly PAYPAL = 'paypal';
  static readonly SEPA = 'sepa';
  static readonly EMAIL_CONTRACT_REQUEST = 'email_contract';
  static readonly GET_EZIDEBIT_REF_REQUEST = 'pt_get_ezidebit_ref';
  static readonly GET_OWN_EZIDEBIT_REF_REQUEST = 'client_get_ezidebit_ref';
  static readonly PAYPAL_SETUP_ORDER_REQUEST = 'client_pay_pall_setup_order';
  static readonly PAYPAL_CHECK_PAY_REQUEST = 'client_pay_pall_check_pay';
  static readonly PAYPAL_CANCEL_ORDER_REQUEST = 'client_pay_pall_cancel_order';

  /**
   * This and BANK_ACCOUNT are also the keys of CARD_TYPES: BANK_ACCOUNT is 'directdebit', which
   * leads to the title 'Bank Account'. If one of the strings changes, its key has to change with
   * it.
   */
  static readonly CREDIT_CARD = 'creditcard';
  static readonly BANK_ACCOUNT = 'directdebit';
  static readonly CARD_TYPES = { creditcard: 'Card', directdebit: 'Bank Account' } as const;
  static readonly BANK_ACCOUNT_TYPE = [
    { value: 'C', text: 'Checking' },
    { value: 'S', text: 'Savings' },
  ] as const;
  /**
   * There is no slash at the start, so a browser resolves the path against the base address of the
   * page instead of the root of the host.
   */
  static readonly DEFAULT_CARD_ICON = 'assets/img/card/default.png';

  /**
   * These six are written out because they can't be joined from the parts above: 'ezidebit' and
   * 'creditcard' would give 'ezidebit_creditcard', while the code is 'ezidebit_credit_card'. The
   * same six strings stand in PaymentTypeConstants.CLIENT_PAY_TYPES, so change both together.
   */
  static readonly CLIENT_DEBITSUCCESS_CREDIT_CARD_TYPE = 'debitsuccess_credit_card';
  static readonly CLIENT_DEBITSUCCESS_BANK_ACCOUNT_TYPE = 'debitsuccess_direct_debit';
  static readonly CLIENT_EZIDEBIT_CREDIT_CARD_TYPE = 'ezidebit_credit_card';
  static readonly CLIENT_EZIDEBIT_BANK_ACCOUNT_TYPE = 'ezidebit_direct_debit';
  static readonly CLIENT_PAYSMART_CREDIT_CARD_TYPE = 'paysmart_credit_card';
  static readonly CLIENT_PAYSMART_BANK_ACCOUNT_TYPE = 'paysmart_direct_debit';

  /**
   * The names that GoCardless gives to bank schemes. Its 'sepa_core' isn't interchangeable with
   * the 'sepa' of SEPA above.
   */
  static readonly GOCARDLESS_SCHEME = {
    AUSTRALIA: 'becs',
    NEW_ZEALAND: 'becs_nz',
    UK: 'bacs',
    EURO_ZONE: 'sepa_core',
  } as const;

  /**
   * Case matters in these keys: 'mobile' here and 'Mobile' in MOBILE2_EXTRA_FIELD_KEY are two
   * different properties of an object, and 'Birthday' has a capital where 'birthday_year' has
   * none.
   */
  static readonly MOBILE_EXTRA_FIELD_KEY = 'mobile';
  static readonly STATE_EXTRA_FIELD_KEY = 'state';
  static readonly MOBILE2_EXTRA_FIELD_KEY = 'Mobile';
  static readonly BIRTHDAY_EXTRA_FIELD_KEY = 'Birthday';
  static readonly BIRTHDAY_YEAR_EXTRA_FIELD_KEY = 'birthday_year';

  /**
   * The action can decide how a refusal is treated. In the tests of BaseDataService, a refused
   * 'get' sent through hapiSet is noted as a refused read, and a refused 'add' as a change.
   */
  static readonly GET_ACTION = 'get';
  static readonly ADD_ACTION = 'add';
  static readonly REPLACE_ACTION = 'replace';
  static readonly EDIT_ACTION = 'edit';
  static readonly DELETE_ACTION = 'delete';
  static readonly ENABLE_ACTION = 'enable';
  static readonly DISCONNECT_ACTION = 'disconnect';
  static readonly SET_DEFAULT_ACTION = 'set_default';

  static readonly SETTING_REQUEST = 'payment_gateway_setting';
  static readonly MANAGE_STRIPE_REQUEST = 'manage_stripe';
  static readonly MANAGE_DEBITSUCCESS_REQUEST = 'manage_debitsuccess';
  static readonly GET_CLIENT_DEBITSUCCESS_CONTRACT_REQUEST = 'get_client_debitsuccess_contract';
  static readonly DEBITSUCCESS_SUB_ACCOUNTS_REQUEST = 'debitsuccess_sub_accounts';
  static readonly DEBITSUCCESS_PAYMENT_CATEGORY_REQUEST = 'debitsuccess_payment_category';
  static readonly DEBITSUCCESS_RECURRING_PAYMENT_REQUEST = 'debitsuccess_recurring_payment';
  static readonly DEBITSUCCESS_RECURRING_SUSPEND_REQUEST = 'debitsuccess_recurring_suspend';
  static readonly MANAGE_DEBITSUCCESS_SUSPENSION_REQUEST = 'manage_debitsuccess_suspension';
  static readonly MANAGE_EZIDEBIT_REQUEST = 'manage_ezidebit';
  static readonly MANAGE_EZIDEBIT_BANK_ACCOUNT_REQUEST = 'manage_ezidebit_bank_account';
  static readonly MANAGE_PAYSMART_REQUEST = 'manage_paysmart';
  static readonly MANAGE_PAYSMART_ADMIN_FEES_REQUEST = 'manage_paysmart_admin_fees';
  static readonly MANAGE_PAYSMART_SUSPENSION_REQUEST = 'manage_paysmart_suspension';
  static readonly GC_GET_SETTING_FOR_SCHEME_REQUEST = 'gc_get_setting_for_scheme';
  static readonly GC_GET_BANK_NAME_REQUEST = 'gc_get_bank_name';
  static readonly GC_GET_MANDATEATE_PDF_REQUEST = 'gc_get_mandate_pdf';
  static readonly GC_MERCHANT_ACCOUNT_STATUS_REQUEST = 'gc_merchant_account_status';
  static readonly GC_SET_AUTO_RETRY_FAILED_PAYMENT_DAYS_REQUEST = 'gc_set_auto_retry_failed_payment_days';
  static readonly GC_ADD_BANK_ACCOUNT_REQUEST = 'gc_add_bank_account';
  static readonly GC_REPLACE_BANK_ACCOUNT_REQUEST = 'gc_replace_bank_account';
  static readonly GC_DELETE_BANK_ACCOUNT_REQUEST = 'gc_delete_bank_account';
  static readonly DISCONNECT_GOCARDLESS_REQUEST = 'disconnect_gocardless';
  static readonly CLIENT_PAYMETHODS_REQUEST = 'client_load_paymethods';
}

/*
 * Feeds small service records to the converters for the four providers and compares the rows,
 * terms and account details that come out. The cases concentrate on defaults, the order of fields,
 * and which source wins when two of them have the same detail.
 */
import { debitsuccessForm, ezidebitForm, gocardlessSetting, paysmartForm } from './client-gateway-settings';

describe("the settings of the providers' forms", () => {
  it('Debitsuccess has a field for each label, with its value if there is one', () => {
    const { extraFields } = debitsuccessForm({
      debitsuccess_extra_fields: { mobile: 'Mobile', state: 'State', suburb: 'Suburb' },
      debitsuccess_extra_fields_values: { suburb: 'Manly', mobile: '' },
    });
    // The rows follow the order of the labels, not of the values. The empty mobile number and the
    // absent state both become null.
    expect(extraFields.map(({ key, value }) => [key, value])).toEqual([
      ['mobile', null],
      ['state', null],
      ['suburb', 'Manly'],
    ]);
    expect(extraFields.map((row) => [row.isMobile, row.isState, row.isDefault])).toEqual([
      [true, false, false],
      [false, true, false],
      [false, false, true],
    ]);
    // A record without labels gives no rows, rather than an error.
    expect(debitsuccessForm({}).extraFields).toEqual([]);
  });

  it('Ezidebit has separate fees for cards and bank accounts', () => {
    // Only bank account fees are sent, so the list for cards must be empty instead of undefined.
    const fees = { 'Direct Debit Bank Account': [{ FeeName: 'Set-up', FeeAmount: '1.10' }] };
    expect(ezidebitForm({ customerFees: fees })).toMatchObject({
      debitFees: [{ name: 'Set-up', amount: '1.10' }],
      creditCardFees: [],
    });
  });

  it('Paysmart keeps the order of its fields, without one for the year of birth', () => {
    const { extraFields, terms, fees } = paysmartForm({
      clientpay_form_data: {
        clientpay_extra_fields: { State: 'NSW', Gym: 'North', birthday_year: '1990' },
        authorisation: { a: '<a href="#" id="x">Terms</a>' },
      },
    });
    // State is sent first but keeps its default second place, while Gym is unknown to the defaults
    // and goes last. A year without a day gives no birthday.
    expect(extraFields.map(({ label, value }) => [label, value])).toEqual([
      ['Suburb', null],
      ['State', 'NSW'],
      ['PostCode', null],
      ['Address', null],
      ['Mobile Phone', null],
      ['Birthday', null],
      ['Gym', 'North'],
    ]);
    // Only the `href` is cut out, so the spaces on both sides of it remain.
    expect(terms).toEqual([{ key: 'a', label: '<a  id="x">Terms</a>' }]);
    expect(fees).toEqual([]);
  });

  describe('GoCardless', () => {
    const info = {
      mandate_status: 'pending_submission',
      next_possible_charge_date: '2026-03-09',
      account_number: '00000000042',
      branch_code: '062000',
      reference: 'mandate',
    };

    it('prefers the reference of the mandate to that of the creditor', () => {
      // Frozen, so a converter that assigned to the record itself would throw.
      const sent = Object.freeze({
        scheme: 'becs',
        client: { email: 'a@example.com', phone2: '5550' },
        creditor_info: { gc_cr_id: '7', reference: 'creditor' },
        gocardless_info: info,
        show_confirm_multi_account_checkbox: 1,
      });
      // There is no `phone1` and no `gc_name`, so the second phone number and the default name are
      // used. The branch code 062000 is split after three digits.
      expect(gocardlessSetting(sent)).toMatchObject({
        account_number_text: 'Account Number',
        phone_number: '5550',
        gc_name: 'GoCardless',
        reference: 'mandate',
        status: 'Pending Submission',
        next_possible_charge_date: '09/03/2026',
        bsb1: '062',
        bsb2: '000',
        gocardless_term_label: expect.stringContaining('authorise Direct Debit Requests'),
      });
    });

    it('masks New Zealand account numbers', () => {
      // The branch code 062000 loses its first two digits, and only the last two of the account
      // number are shown.
      const setting = gocardlessSetting({ scheme: 'becs_nz', gocardless_info: info });
      expect(setting).toMatchObject({
        bank_code: '**',
        branch_code: '2000',
        account_number1: '*******',
        account_number2: '42',
      });
    });

    it('keeps the data from the service if there is no mandate', () => {
      // The status passes through unchanged, but the date is still converted, as it's also read
      // from the top level of the record.
      const sent = { scheme: 'bacs', status: 'New', next_possible_charge_date: '2026-03-09' };
      expect(gocardlessSetting(sent)).toMatchObject({
        status: 'New',
        next_possible_charge_date: '09/03/2026',
      });
    });
  });
});

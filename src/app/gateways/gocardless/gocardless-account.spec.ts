/*
 * Runs a table of bank accounts, one row for each scheme, through the form rows, the missing-field
 * check, the bank lookup, the save request and the confirmation lines. The contact details are
 * merged into each account, so a row states only what its scheme adds. A second test covers the
 * titles of mandate statuses.
 */
import {
  type GocardlessAccount,
  accountRows,
  confirmationLines,
  mandateStatus,
  missingInRows,
  toBankLookup,
  toSave,
} from './gocardless-account';

const ADDRESS = ['Address', 'City', 'Zip/post code'];
const contact = { email: 'a@example.com', address: '1 Road', city: 'Perth', zip: '6000' };
const nz = { bankCode: '12', branchCode: '3456', accountNo1: '7654321', accountNo2: '00', phone: '5550' };
/**
 * What toSave sends for every scheme here, with the email renamed to client_email and the client's
 * id to cid.
 */
const common = { cid: '9', client_email: 'a@example.com', address: '1 Road', city: 'Perth', zip: '6000' };

type Case = readonly [
  scheme: string,
  entered: GocardlessAccount,
  labels: readonly string[],
  lookup: object | null,
  sent: object,
  shown: readonly string[],
];

describe('a bank account for GoCardless', () => {
  it.each<Case>([
    [
      'becs',
      { bsb1: '062', bsb2: '104', accountNo: '1049' },
      ['BSB', 'Number', 'Email'],
      { account_number: '1049', branch_code: '062104', bank_code: null },
      { account_number: '1049', bsb1: '062', bsb2: '104' },
      ['BSB: 062 - 104', 'Account number: 1049', 'Bank name: Harbour'],
    ],
    [
      'becs_nz',
      nz,
      ['Number', 'Phone', 'Email', ...ADDRESS],
      { account_number: '123456765432100', branch_code: null, bank_code: 'ABNA' },
      {
        bank_code: '12',
        branch_code: '3456',
        account_number1: '7654321',
        account_number2: '00',
        phone_number: '5550',
      },
      ['Account number: 12 - 3456 - 7654321 - 00', 'Phone: 5550', 'Bank name: Harbour'],
    ],
    [
      'bacs',
      { accountNo: '1049', branchCode: '20-00-00' },
      ['Number', 'Branch code', 'Email', ...ADDRESS],
      null,
      { account_number: '1049', branch_code: '20-00-00' },
      ['Account number: 1049', 'Branch code: 20-00-00'],
    ],
    [
      'sepa_core',
      { accountNo: 'DE89', bankCode: '370' },
      ['Number', 'Bank code', 'Email', ...ADDRESS],
      null,
      { account_number: 'DE89', bank_code: '370' },
      ['IBAN: DE89', 'Bank Code: 370', 'Address: 1 Road', 'Reference: Available after confirmation'],
    ],
    [
      'ach',
      { accountNo: '1049' },
      ['Number', 'Email'],
      null,
      { account_number: '1049' },
      ['Account number: 1049'],
    ],
  ])('has the fields, bank lookup, summary and request of the scheme %s', (...row) => {
    const [scheme, entered, labels, lookup, sent, shown] = row;
    const account = { ...contact, ...entered };
    const rows = accountRows({ scheme, account_number_text: 'Number' });
    expect(rows.map(({ label }) => label)).toEqual(labels);
    expect(Object.values(missingInRows(rows, account))).not.toContain(true);
    // Blanks each entered part in turn. A single space must count as missing, and a part without a
    // row would give undefined, so this also proves that each entered part has an input.
    for (const part of Object.keys(entered))
      expect(missingInRows(rows, { ...account, [part]: ' ' })[part]).toBe(true);
    expect(toBankLookup(scheme, account)).toEqual(lookup);
    // The JSON round trip drops keys whose value is undefined, such as account_number for becs_nz,
    // which leaves what a JSON body would hold.
    expect(JSON.parse(JSON.stringify(toSave('9', scheme, account)))).toEqual({ ...common, ...sent });
    // No holder name was entered. Joining undefined gives an empty text, so that line ends after
    // its colon and space.
    const lines = confirmationLines(scheme, account, 'today', 'Harbour').map((line) => line.join(': '));
    expect(lines).toEqual(['Date: today', 'Account holder name: ', 'Email: a@example.com', ...shown]);
  });

  it('has a mandate with a readable status, or the original one if unknown', () => {
    expect(mandateStatus('expired').title).toBe('Expired');
    expect([mandateStatus('on_hold'), mandateStatus()]).toEqual([{ title: 'on_hold' }, { title: '' }]);
  });
});

import { CountryModel } from '@core/constants/country.constants';
import { isEmpty } from '@core/records/texts';

/**
 * A bank account as entered. `bsb1` and `bsb2` depend on the country: the halves of a BSB, a New Zealand bank and branch,
 * or an American routing number and account type.
 */
export interface BankDetails {
  readonly bsb1: string;
  readonly bsb2: string;
  readonly accountNo: string;
  /** New Zealand account numbers have two parts. */
  readonly accountNo1: string;
  readonly accountNo2: string;
  readonly accountName: string;
}

export type BankLayout = 'bsb' | 'newZealand' | 'usa';

export const newBankAccount = (): BankDetails => ({
  bsb1: '',
  bsb2: '',
  accountNo: '',
  accountNo1: '',
  accountNo2: '',
  accountName: '',
});

const LAYOUTS = new Map<string, BankLayout>(
  Object.entries({
    [CountryModel.USA]: 'usa',
    [CountryModel.NEW_ZEALAND]: 'newZealand',
  }),
);

/** The account format of the business's country. */
export const bankLayoutOf = (countryId: unknown): BankLayout => LAYOUTS.get(String(countryId)) ?? 'bsb';

export const missingInBankAccount = (layout: BankLayout, account: BankDetails) => {
  const isInParts = layout === 'newZealand';
  return {
    bsb1: isEmpty(account.bsb1),
    bsb2: isEmpty(account.bsb2),
    accountNo: !isInParts && isEmpty(account.accountNo),
    accountNo1: isInParts && isEmpty(account.accountNo1),
    accountNo2: isInParts && isEmpty(account.accountNo2),
    accountName: isEmpty(account.accountName),
  };
};

/** The fields of the providers' requests. */
export const toSaveBankAccount = (layout: BankLayout, account: BankDetails) => ({
  bsb1: account.bsb1,
  bsb2: account.bsb2,
  account_name: account.accountName,
  account_no: layout === 'newZealand' ? account.accountNo1 + account.accountNo2 : account.accountNo,
});

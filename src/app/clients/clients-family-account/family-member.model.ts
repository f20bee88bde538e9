import { ClientModel } from '@core/people/client.model';

/** An account of a client's family. */
export class FamilyMember extends ClientModel {
  /** It holds the family's account: the others hang on it. */
  declare readonly main_account?: boolean | number;
  /** "Daughter", in the business's own words. */
  declare readonly family_member_relationship?: string | null;
}

import { ClientModel } from '@core/people/client.model';

export class FamilyMember extends ClientModel {
  /** Whether this is the family's master account. */
  declare readonly main_account?: boolean | number;
  /** Free text, e.g. "Daughter". */
  declare readonly family_member_relationship?: string | null;
}

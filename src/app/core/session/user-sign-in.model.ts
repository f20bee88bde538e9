import { immerable } from '@core/records/immerable';

/** The credentials that a user typed. They are only kept in memory until the session starts. */
export class UserSignInModel {
  static readonly [immerable] = true;

  readonly email?: string;
  readonly password?: string;
  /** Whether to remember the account on this device. */
  readonly rememberme?: boolean;

  constructor(values: Partial<UserSignInModel> = {}) {
    Object.assign(this, values);
  }
}

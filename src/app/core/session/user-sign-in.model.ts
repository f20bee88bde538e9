import { immerable } from '@core/records/immerable';

/** What somebody typed to sign in. It lives in memory only, and only until the session starts. */
export class UserSignInModel {
  static readonly [immerable] = true;

  readonly email?: string;
  readonly password?: string;
  /** Whether the service may remember the account on this device. */
  readonly rememberme?: boolean;

  constructor(values: Partial<UserSignInModel> = {}) {
    Object.assign(this, values);
  }
}

import { immerable } from '@core/records/immerable';

/** A new business account. Never store it, as it contains the password. */
export class RegisterUserModel {
  static readonly [immerable] = true;

  readonly first?: string;
  readonly last?: string;
  readonly email?: string;
  readonly password?: string;
  readonly business_name?: string;
  readonly phone?: string;
  /** The subdomain of the client area. */
  readonly webaddr?: string;
  readonly country_id: string = '';
  /** Only for Australian businesses. */
  readonly state: string | null = '';
  readonly currency?: string;

  constructor(values: Partial<RegisterUserModel> = {}) {
    Object.assign(this, values);
  }

  /** Suggests the name of the business or the owner as the subdomain, without characters that web addresses can't have. */
  get suggestedAddress(): string {
    const name = this.business_name?.trim() || `${this.first ?? ''}${this.last ?? ''}`;
    return name
      .normalize('NFD')
      .toLowerCase()
      .replace(/[^a-z\d-]/g, '');
  }
}

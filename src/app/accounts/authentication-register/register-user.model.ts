import { immerable } from '@core/records/immerable';

/** The business account that a trainer asks for. It lives in memory only: it holds the password. */
export class RegisterUserModel {
  static readonly [immerable] = true;

  readonly first?: string;
  readonly last?: string;
  readonly email?: string;
  readonly password?: string;
  readonly business_name?: string;
  readonly phone?: string;
  /** The name of the client area. */
  readonly webaddr?: string;
  readonly country_id: string = '';
  /** Only Australian businesses have one. */
  readonly state: string | null = '';
  readonly currency?: string;

  constructor(values: Partial<RegisterUserModel> = {}) {
    Object.assign(this, values);
  }

  /** The client area's name goes by the business, or by the person. Only what can stand in a web address stays. */
  get suggestedAddress(): string {
    const name = this.business_name?.trim() || `${this.first ?? ''}${this.last ?? ''}`;
    return name
      .normalize('NFD')
      .toLowerCase()
      .replace(/[^a-z\d-]/g, '');
  }
}

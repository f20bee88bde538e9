import { immerable } from '@core/records/immerable';

/** The brand of the app. Only the name is set until the brand has loaded. */
export class BrandModel {
  static readonly [immerable] = true;

  readonly id?: string;
  readonly name?: string;
  readonly logo?: string;
  readonly color?: string;
  readonly secondColor?: string;
  readonly loginColor?: string;
  readonly loginBackground?: string;
  readonly isDark: boolean = false;
  readonly isMainSameLogin: boolean = false;
  readonly isClientSignupDisabled: boolean = false;
  readonly isSsoLoginEnabled: boolean = false;
  readonly isPushNotifyDisabled?: boolean;
  readonly contact?: readonly string[];

  constructor(values: Partial<BrandModel> = {}) {
    Object.assign(this, values);
  }
}

import { ClientAreaSettingsConstants, TcDisplayPlace } from '@core/constants/settings.constants';
import { readRecord } from '@core/records/read-record';
import { CLIENT_AREA_FLAGS, type ClientAreaFlag } from './client-area-flags';
import type { FormOptions } from './client-questions/form-definition';

export { TcDisplayPlace };

type Flags = Readonly<Partial<Record<ClientAreaFlag, boolean>>>;

// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging -- the flags come from their list
export interface ClientAreaSettingsModel extends Flags {
  readonly terms_conditions_message?: string | null;
  /** The `TcDisplayPlace` values where clients must accept the terms. */
  readonly terms_conditions_options: readonly string[];
  readonly quests_builder_options?: FormOptions | null;
}

/**
 * The settings for what clients can see and do. Flags that weren't loaded stay undefined, so that saving
 * doesn't turn them off.
 */
// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export class ClientAreaSettingsModel extends ClientAreaSettingsConstants {
  constructor(data: object = {}) {
    super();
    readRecord(this, data, {
      flags: CLIENT_AREA_FLAGS.filter((name) => Object.hasOwn(data, name)),
      jsonLists: ['terms_conditions_options'],
    });
  }
}

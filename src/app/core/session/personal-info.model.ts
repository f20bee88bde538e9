import { PersonalInfoConstants } from '@core/constants/settings.constants';
import { readRecord } from '@core/records/read-record';

/** Information that clients can edit about themselves. It is loaded and saved as a whole. */
export class PersonalInfoModel extends PersonalInfoConstants {
  declare readonly first?: string;
  declare readonly last?: string;
  declare readonly goals?: string;
  declare readonly injuries?: string;
  declare readonly medical_conditions?: string;
  declare readonly plan?: string;
  declare readonly nutrition?: string;
  declare readonly email?: string;
  declare readonly phone1?: string;
  declare readonly phone2?: string;
  declare readonly address?: string;
  declare readonly emergency_contact?: string;

  constructor(data: object = {}) {
    super();
    readRecord(this, data);
  }
}

import { TrainerConstants } from '@core/constants/trainer.constants';
import { readRecord } from '@core/records/read-record';

/** A trainer of the business: its owner or a member of staff. */
export class TrainerModel extends TrainerConstants {
  declare readonly id: string;
  declare readonly pt_id?: string;
  declare readonly first_name?: string;
  declare readonly last_name?: string;
  declare readonly photo: string;
  declare readonly avatar_color?: string | null;
  declare readonly is_owner: boolean;
  /** Suspended, but their past events and records are kept. */
  declare readonly is_deactivated: boolean;
  /** "(deactivated)", for lists that show it after the name. */
  declare readonly deactiveStr?: string;
  /** The symbol shown instead of a picture for "no trainer". */
  declare readonly sign?: string;

  declare readonly login_enabled: boolean;
  declare readonly passw_exists: boolean;
  declare readonly activation_date?: string | null;
  declare readonly sent_activation_email_date?: string | null;
  declare readonly permissions: readonly string[];
  declare readonly email?: string | null;
  declare readonly mobile?: string | null;
  declare readonly address?: string | null;
  declare readonly notes?: string | null;
  declare readonly birthday?: string | null;
  /** In seconds. */
  declare readonly enrollment_date?: number | null;
  declare readonly rate?: number | null;
  declare readonly is_percent_rate: boolean;
  /** The trainer's number of clients, upcoming bookings and unreconciled ones, for users who manage trainers. */
  declare readonly charge?: {
    readonly clients: number;
    readonly bookings: number;
    readonly unreconciled: number;
  };

  constructor(data: object = {}) {
    super();
    readRecord(this, data, {
      flags: ['is_owner', 'is_deactivated', 'login_enabled', 'passw_exists', 'is_percent_rate'],
      photos: ['photo'],
      jsonLists: ['permissions'],
    });
  }

  get fullName(): string {
    return [this.first_name, this.last_name].filter(Boolean).join(' ');
  }

  /** The name in selection lists: "Mia Torres (deactivated)". */
  get offeredName(): string {
    return this.is_deactivated ? `${this.fullName} (${TrainerModel.DEACTIVE_TITLE})` : this.fullName;
  }
}

export interface PersonalDetails {
  readonly first: string;
  readonly last: string;
  readonly email: string;
}

export interface Organization {
  readonly business_name: string;
  readonly address: string;
  readonly city: string;
  readonly state: string | null;
  readonly zip: string;
  readonly country_id: string;
  readonly currency: string;
  readonly phone: string;
  readonly phone_code: string;
  readonly timezone: string;
  readonly date_format: string;
  /** The index of the measurement system in the service's list. */
  readonly measurement: string;
}

/** A trainer and the business, with the options for some of the fields. */
export interface Profile {
  readonly personal: PersonalDetails;
  readonly organization: Organization;
  readonly static_data?: {
    /** Names by id, grouped by region. */
    readonly timezones?: Readonly<Record<string, Readonly<Record<string, string>> | null>>;
    readonly date_format?: Readonly<Record<string, string>>;
    readonly measurements?: readonly string[];
  };
}

/** The service calls the field `country_id` in replies and `country` in requests. */
export function profileRequest({ personal, organization }: Profile): object {
  const { first, last, email } = personal;
  const { country_id: country, ...rest } = organization;
  return { personal: { first, last, email }, organization: { ...rest, country } };
}

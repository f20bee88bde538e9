/** A ready-made session or class. Events begin as a copy of one. */
export abstract class TemplateModel {
  /** Absent until the template is saved, empty for the entry that stands for none. */
  declare readonly id?: string;
  declare readonly name?: string;
  /** Seconds. */
  declare readonly duration: number;
  /** Whether clients may book it online. */
  declare readonly enable_booking: boolean;
  declare readonly category_id?: string;
  declare readonly location_id?: string;
  declare readonly payment_category_id?: string;

  /** How clients may book it, and with which packages and memberships. Not every list of the service tells. */
  declare readonly restriction?: string | null;
  declare readonly packages: readonly string[];
  declare readonly memberships: readonly string[];

  abstract get price(): number;
  abstract get durationStr(): string;
}

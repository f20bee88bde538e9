/** A template for sessions or classes. Events start as a copy of it. */
export abstract class TemplateModel {
  /** Undefined until the template is saved. Empty for the "No template" option. */
  declare readonly id?: string;
  declare readonly name?: string;
  /** In seconds. */
  declare readonly duration: number;
  /** Whether clients can book it online. */
  declare readonly enable_booking: boolean;
  declare readonly category_id?: string;
  declare readonly location_id?: string;
  declare readonly payment_category_id?: string;

  /**
   * Booking restrictions, with the allowed packages and memberships. Some lists of the service leave them
   * out.
   */
  declare readonly restriction?: string | null;
  declare readonly packages: readonly string[];
  declare readonly memberships: readonly string[];

  abstract get price(): number;
  abstract get durationStr(): string;
}

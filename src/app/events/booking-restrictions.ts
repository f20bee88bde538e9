/** A package or membership that can be required for booking. */
export interface RequiredService {
  readonly id: string;
  /** Its name, as markup. */
  readonly text: string;
  /** Whether the event or template accepts it. */
  readonly checked: unknown;
  /**
   * Whether others were created from it, which are then accepted too; `related_items` names them, as markup.
   */
  readonly related?: unknown;
  readonly related_items?: string | null;
}

/** How clients can book an event, with everything that can be required for it. */
export interface BookingRestrictions {
  readonly restrict_booking_opts: string;
  readonly packages: readonly RequiredService[];
  readonly memberships: readonly RequiredService[];
}

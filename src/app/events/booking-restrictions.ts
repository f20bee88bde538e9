/** A package or membership that clients may be asked to book with. */
export interface BookingService {
  readonly id: string;
  /** Its name, as markup. */
  readonly text: string;
  /** Whether the event or template asked about allows it. */
  readonly checked: unknown;
  /** Whether others were made from it, which then count as well; `related_items` names them, as markup. */
  readonly related?: unknown;
  readonly related_items?: string | null;
}

/** How clients may book an event, with everything that could be asked of them. */
export interface BookingRestrictions {
  readonly restrict_booking_opts: string;
  readonly packages: readonly BookingService[];
  readonly memberships: readonly BookingService[];
}

/**
 * Holds the texts and picture names of the introduction slides, in the order in which they are
 * shown. The introduction page finds a slide by its index and wraps around at the length of
 * SLIDES, so its timer adapts when a slide is added or removed.
 */
export interface Slide {
  /**
   * A newline in the title or text only shows as a line break if the style preserves it, as HTML
   * otherwise collapses it to a space.
   */
  readonly title: string;
  readonly text: string;
  readonly picture: string;
}

/** The line breaks suit the width of a phone. */
export const SLIDES: readonly Slide[] = [
  {
    title: 'Calendar\nScheduling',
    text: 'Easily manage your busy schedule and\nbookings with the Calendar',
    picture: 'upcoming_events_empty',
  },
  {
    title: 'Payment\nProcessing',
    text: 'Collecting payments from your clients is\na breeze, our payment systems accept\nCredit cards & Direct Debiting',
    picture: 'payments',
  },
  {
    title: 'Client\nManagement',
    text: 'Track client information and their results.\nClients can login to view shared info &\npay you online',
    picture: 'clients_empty',
  },
  {
    title: 'Online Class\nBookings',
    text: 'Publish your group classes online so your\nclients can view the upcoming schedule &\nbook online',
    picture: 'client_workouts_empty',
  },
  {
    title: 'Packages &\nMemberships',
    text: 'Setup and sell your own Package &\nMembership offerings',
    picture: 'client_memberships_empty',
  },
  {
    title: 'Reminders',
    text: 'Reduce no-shows by setting up automatic text SMS messages and emails to remind your clients about their upcoming bookings with you',
    picture: 'reminders_empty',
  },
];

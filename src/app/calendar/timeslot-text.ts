/*
 * Puts a timeslot into one line: whether it is available, then "whole day" or its times, then the
 * description if there is one.
 */
import type { BlockFrameModel } from './block-frame.model';

/** "Available 9:00 am - 1:00 pm, Lunch" */
export function timeslotText(timeslot: BlockFrameModel): string {
  const { is_blocked, wholeday, format_from = '', format_to = '', block_description } = timeslot;
  const kind = is_blocked ? 'Unavailable' : 'Available';
  const time = wholeday ? 'whole day' : `${format_from} - ${format_to}`;
  return `${kind} ${time}${block_description ? `, ${block_description}` : ''}`;
}

import { minutesOf } from '@core/records/days';
import { readableTextOn } from '@core/theme/brand-colors';
import { normalizeHex } from '@core/theme/color-math';
import { EventCategoryModel } from '@app/events/event-category.model';
import type { EventModel } from '@app/events/event.model';
import type { BlockFrameModel } from '../block-frame.model';
import { CalendarConstants } from '../calendar.constants';

const { TIME_SCALE_HEIGHT, MIN_EVENT_HEIGHT, LAST_HOUR } = CalendarConstants;
const DAY = 24 * 60;

type Timed = Pick<EventModel, 'date' | 'duration'>;

/** Position of an event in the day view: vertical values in pixels, horizontal ones in percent. */
export interface DayTile<T> {
  readonly event: T;
  readonly top: number;
  readonly height: number;
  readonly left: number;
  readonly width: number;
}

/** Read from the text, not a `Date`: the phone may be in another time zone than the business. */
export const startMinute = ({ date }: Pick<Timed, 'date'>): number => minutesOf(date.slice(11));

/** Events that end at midnight or later extend slightly past the last line. */
function endMinute(event: Timed): number {
  const end = startMinute(event) + event.duration / 60;
  return end < DAY ? end : LAST_HOUR * 60 + 10;
}

export function tileHeight(event: Timed): number {
  const minutes = endMinute(event) - startMinute(event);
  const height = Math.max(MIN_EVENT_HEIGHT, (minutes * (TIME_SCALE_HEIGHT + 1)) / 60 - 1) - 1;
  return height > 60 ? Math.round(height - height / 60) : height;
}

const toPixels = (seconds: number) => Math.floor((seconds / 3600) * TIME_SCALE_HEIGHT);

/** Places overlapping events side by side. `events` must be sorted by time. */
export function dayTiles<T extends Timed>(events: readonly T[]): readonly DayTile<T>[] {
  const tiles: DayTile<T>[] = [];
  let group: { readonly event: T; readonly top: number; readonly bottom: number; readonly column: number }[] =
    [];
  const close = () => {
    const width = 100 / (Math.max(0, ...group.map(({ column }) => column)) + 1);
    for (const { event, top, column } of group)
      tiles.push({ event, top, height: tileHeight(event), left: column * width, width });
    group = [];
  };
  for (const event of events) {
    const top = (startMinute(event) * TIME_SCALE_HEIGHT) / 60;
    if (group.every(({ bottom }) => bottom <= top)) close();
    const taken = new Set(group.filter(({ bottom }) => bottom > top).map(({ column }) => column));
    let column = 0;
    while (taken.has(column)) column++;
    group.push({ event, top, bottom: top + tileHeight(event), column });
  }
  close();
  return tiles;
}

/** High enough to tap. */
const NAME_HEIGHT = 24;

type Span = Pick<DayTile<unknown>, 'top' | 'height'>;

interface NamePlace extends Pick<DayTile<unknown>, 'top' | 'left' | 'width'> {
  /** The name is below the time slot because events cover all of it. */
  readonly isBelow: boolean;
}

/** Places the names of time slots where no event covers them. Names that don't fit below each other share a line. */
export function placeNames(timeslots: readonly Span[], tiles: readonly Span[]): readonly NamePlace[] {
  const lines: { readonly top: number; readonly height: number; count: number }[] = [];
  const placed = timeslots.map((timeslot) => {
    const hasRoomAt = (top: number) =>
      top === timeslot.top || (top > timeslot.top && top + NAME_HEIGHT / 2 <= timeslot.top + timeslot.height);
    let { top } = timeslot;
    const findObstacle = () =>
      [...tiles, ...lines].find((other) => other.top < top + NAME_HEIGHT && top < other.top + other.height);
    for (let found = findObstacle(); found; found = findObstacle()) top = found.top + found.height;
    const [emptiest] = lines.filter((line) => hasRoomAt(line.top)).toSorted((a, b) => a.count - b.count);
    const line = !hasRoomAt(top) && emptiest ? emptiest : { top, height: NAME_HEIGHT, count: 0 };
    if (!line.count) lines.push(line);
    return { line, index: line.count++, isBelow: !hasRoomAt(line.top) };
  });
  return placed.map(({ line, index, isBelow }) => {
    const width = 100 / line.count;
    return { top: line.top, left: index * width, width, isBelow };
  });
}

export function tileColors(category?: Pick<EventCategoryModel, 'color' | 'color_text'>) {
  const background = normalizeHex(category?.color) ?? EventCategoryModel.DEFAULT_COLOR;
  const color = normalizeHex(category?.color_text) ?? EventCategoryModel.DEFAULT_COLOR_TEXT;
  return { background, color: readableTextOn(background, color) };
}

type Timeslot = Pick<
  BlockFrameModel,
  | 'is_blocked'
  | 'seconds_from'
  | 'seconds_to'
  | 'block_avail_color'
  | 'block_blocked_color'
  | 'block_blocked_opacity'
>;

/** Position and colour of a time slot in the day view. */
export function getSlotsPost(timeslot: Timeslot) {
  const top = toPixels(timeslot.seconds_from);
  const height = Math.max(0, toPixels(timeslot.seconds_to - timeslot.seconds_from));
  return { top, height, background: getBlockColorOpacity(timeslot) };
}

function getBlockColorOpacity(timeslot: Timeslot): string | null {
  const color = normalizeHex(timeslot.is_blocked ? timeslot.block_blocked_color : timeslot.block_avail_color);
  return color ? `color-mix(in srgb, ${color} ${timeslot.block_blocked_opacity || 20}%, transparent)` : null;
}

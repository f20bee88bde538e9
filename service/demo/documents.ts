/*
 * Adds sample files for the business and for one client, dated back from the current time of the
 * context. addDocuments walks ENTRIES in order, and contentOf turns the last field of each entry
 * into bytes. Files are read synchronously during the loop, so a missing one throws and leaves the
 * earlier entries added.
 */
import { readFileSync } from 'node:fs';
import { subDays } from 'date-fns';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { addDocument } from '../forms/documents.ts';
import type { Place } from '../forms/documents.ts';

const FOOD = `Monday: porridge, chicken and rice, soup
Tuesday: eggs on toast, lentil salad, pasta
Wednesday: porridge, tuna wrap, curry
`;

/** `content` is the text of a file, or the name of a file in `files`. */
type Entry = readonly [Place, daysAgo: number, title: string, is_shared: 0 | 1, content: string];

const ENTRIES: readonly Entry[] = [
  ['business', 160, 'House rules.pdf', 1, 'house-rules.pdf'],
  ['business', 95, 'Warm-up, ten minutes.pdf', 1, 'warm-up.pdf'],
  ['business', 12, 'Opening hours over the holidays.txt', 0, 'Closed on the 25th and 26th.\n'],
  ['client', 150, 'Food diary.txt', 0, FOOD],
  ['client', 140, 'Front, first week.jpg', 1, 'progress-early.jpg'],
  ['client', 70, 'Physiotherapist, left knee.pdf', 0, 'knee.pdf'],
  ['client', 40, 'Half marathon, weeks 1 to 12.pdf', 1, 'half-marathon.pdf'],
  ['client', 6, 'Front, after four months.jpg', 1, 'progress-late.jpg'],
  ['form', 150, 'Waiver, signed.pdf', 0, 'waiver.pdf'],
];

/** Adds some months of files: those of the business, and those about one client. */
export function addDocuments(context: Context, client: string): void {
  for (const [place, daysAgo, title, is_shared, content] of ENTRIES) {
    addDocument(
      context,
      { title, content: contentOf(content) },
      {
        place,
        client_id: place === 'business' ? null : client,
        is_shared,
        date: timeOf(subDays(context.now, daysAgo)),
      },
    );
  }
}

/**
 * A dot followed by word characters at the very end marks a file name: "knee.pdf" is read from
 * disk, but the text about opening hours ends in a line break and is encoded as it is. A text
 * ending in something like ".txt" would be taken for a file.
 */
const contentOf = (content: string): Uint8Array =>
  /\.\w+$/.test(content)
    ? readFileSync(new URL(`./files/${content}`, import.meta.url))
    : new TextEncoder().encode(content);

const WEEKDAY = '(?:Mon|Tue|Wed|Thu|Fri|Sat|Sun)[a-z]*';
const MONTH = '(?:Jan|Feb|Mar|Apr|May|Jun|Jul|Aug|Sep|Oct|Nov|Dec)[a-z]*';
const DAY = String.raw`\d{1,2}(?:st|nd|rd|th)?,?`;
const DATE = String.raw`(?:${WEEKDAY},? )?(?:${DAY} ${MONTH}|${MONTH} ${DAY})(?:,? \d{4})?(?:, ${WEEKDAY})?`;
const TIME = String.raw`\d{1,2}(?::\d{2})? [AaPp][Mm]`;
/** Also matches tags and marked dates, to leave them unchanged. Punctuation stays with its date. */
const TAGS_AND_DATES = new RegExp(String.raw`<time>[^<]*|<[^>]*>|\(?\b(?:${DATE}|${TIME})\b[).,:;?!]*`, 'g');

/** Marks the dates and times in an HTML text, so that `time` in `text.css` keeps each on one line. */
export const keepDatesWhole = (markup: string): string =>
  markup.replace(TAGS_AND_DATES, (part) => (part.startsWith('<') ? part : `<time>${part}</time>`));

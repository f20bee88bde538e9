/** By the clock of this machine. `AT=2027-01-15T15:20 npm run test:e2e` plays at another moment. */
const MOMENT = process.env['AT'] || '2027-01-13T10:00';

const time = new Date(MOMENT).getTime();
if (Number.isNaN(time))
  throw new RangeError(`AT is a day and a time such as 2027-01-15T15:20, not "${MOMENT}".`);

/** By how many milliseconds the clocks of journeys are ahead, so that they go on from that moment. */
export const ahead = time - Date.now();

/** Sets the clock of this process or, sent there, of a page. */
export function moveClock(by: number): void {
  // A window that has just opened may keep its clock for the page that it loads.
  if ('isMoved' in Date) return;
  const RealDate = Date;
  const now = () => RealDate.now() + by;
  globalThis.Date = new Proxy(RealDate, {
    has: (date, name) => name === 'isMoved' || name in date,
    get: (date, name) => (name === 'now' ? now : (Reflect.get(date, name) as unknown)),
    construct: (date, about, kind) => Reflect.construct(date, about.length ? about : [now()], kind) as Date,
    apply: () => new Date().toString(),
  });
}

moveClock(ahead);

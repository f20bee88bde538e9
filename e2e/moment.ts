/** The local time at which the tests run. Change it with `AT=2027-01-15T15:20 npm run test:e2e`. */
const MOMENT = process.env['AT'] || '2027-01-13T10:00';

const time = new Date(MOMENT).getTime();
if (Number.isNaN(time))
  throw new RangeError(`AT must be a day and a time such as 2027-01-15T15:20, not "${MOMENT}".`);

/** The number of milliseconds by which the clocks of tests are ahead. */
export const ahead = time - Date.now();

/** Changes the clock of this process, or of a page if it runs there. */
export function moveClock(by: number): void {
  // A new window may keep its clock for the page that it loads.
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

/*
 * Checks the parsing, formatting and comparison of days against a clock stopped on Friday, 14 June
 * 2024 at 09:30. Missing date parts, ages and the 24-hour limit are worked out from that moment,
 * so a hook sets it before each test. The test of skipped hours also replaces the device's time
 * zone.
 */
import { dayOfMidnight, now, setClock } from './clock';
import {
  addMonths,
  format,
  getAge,
  isAfter,
  isBefore,
  isCorrectDateRange,
  isCorrectTimeRange,
  isPast,
  isSameWeek,
  parse,
  toDateTime,
  toDay,
} from './days';

const HOUR = 3_600_000;

describe('days', () => {
  beforeEach(() => setClock('2024-06-14 09:30'));
  afterEach(() => setClock());

  it('parses and formats local days', () => {
    const day = parse('2024-03-05');
    expect([day.getDate(), day.getHours()]).toEqual([5, 0]);
    expect(format('dd/MM/yyyy', '2024-03-05')).toBe('05/03/2024');
    expect(format('DD/MM/YYYY', '2024-03-05')).toBe('05/03/2024');
    // Letters inside quotes stay as they are, so the D of 'Day' isn't turned into a day number.
    expect(format("'Day' h:mm aa", '2024-03-05 09:05:00', 'yyyy-MM-dd HH:mm:ss')).toBe('Day 9:05 AM');
    expect(toDay(now())).toBe('2024-06-14');
  });

  it('finds the day of a midnight in any time zone', () => {
    // The function adds 14 hours less a second and takes the UTC day: Honolulu's 10:00 becomes
    // 23:59:59 on the 31st, and Chatham's 10:15 on the 30th becomes 00:14:59 on the 31st.
    for (const [zone, midnight] of [
      ['Honolulu', '2027-01-31T10:00Z'],
      ['London', '2027-01-31T00:00Z'],
      ['Auckland', '2027-01-30T11:00Z'],
      ['Chatham', '2027-01-30T10:15Z'],
    ])
      expect(dayOfMidnight(Date.parse(midnight) / 1000), zone).toBe('2027-01-31');
  });

  it("keeps the hour even if the phone's clocks skip it", () => {
    vi.stubEnv('TZ', 'America/Los_Angeles');
    // Proves that the stubbed zone is active: an ordinary local date moves the skipped 2:30 to
    // 3:30.
    expect(new Date(2027, 2, 14, 2, 30).getHours()).toBe(3);
    const written = (day: string) =>
      [1, 2, 3].map((hour) => format('h aa, d MMM', `2027-${day} 0${hour}:30:00`, 'yyyy-MM-dd HH:mm:ss'));
    expect(written('03-14')).toEqual(['1 AM, 14 Mar', '2 AM, 14 Mar', '3 AM, 14 Mar']);
    expect(written('11-07')).toEqual(['1 AM, 7 Nov', '2 AM, 7 Nov', '3 AM, 7 Nov']);
    vi.unstubAllEnvs();
  });

  it('uses the current time for parts that the pattern leaves out', () => {
    expect(toDateTime(parse('18:15', 'HH:mm'))).toBe('2024-06-14 18:15:00');
  });

  it('returns an empty text for an invalid date', () => {
    expect(['', null, undefined, 'soon', '2024-13-40'].map((value) => format('yyyy', value))).toEqual([
      '',
      '',
      '',
      '',
      '',
    ]);
  });

  it('returns the local day of any date text', () => {
    // Built from local parts, so its ISO text may carry another UTC day, and still has to give the
    // 5th.
    const evening = new Date(2024, 2, 5, 23, 30);
    const texts = [
      '2024-03-05',
      '2024-3-5',
      '2024-03-05 23:30:00',
      '2024-03-05T23:30:00',
      evening.toISOString(),
      evening,
    ];
    expect(texts.map(toDay)).toEqual(texts.map(() => '2024-03-05'));
  });

  it('adds one month by default, and ends in the same month if it is shorter', () => {
    // A count of 0 falls back to 1, and null to the stopped clock, so June becomes July.
    expect(toDay(addMonths(null, 0))).toBe('2024-07-14');
    expect(toDay(addMonths(parse('2024-01-31'), 1))).toBe('2024-02-29');
  });

  it('treats a time as past after 24 hours', () => {
    const current = parse('2024-06-14 09:30:00', 'yyyy-MM-dd HH:mm:ss').getTime();
    expect([12, 24, 25].map((hours) => isPast(current - hours * HOUR))).toEqual([false, true, true]);
    // Both give true because `isAfter` is the same function as `isBefore`.
    expect([isAfter, isBefore].map((test) => test(current, current + 1))).toEqual([true, true]);
  });

  it('starts weeks on Monday', () => {
    const [sunday, monday] = [parse('2024-06-16'), parse('2024-06-17')];
    expect(isSameWeek(sunday, monday)).toBe(false);
    expect(isSameWeek(sunday, monday, 0)).toBe(true);
  });

  it('counts full years', () => {
    // On 14 June 2024, a birthday on the 15th is still ahead (23), while one on the 14th counts
    // (24).
    expect(['2000-06-15', '2000-06-14', '2000-07-01', '2000-01-01'].map(getAge)).toEqual([23, 24, 23, 24]);
  });

  it('accepts ranges that end where they start', () => {
    expect([isCorrectTimeRange('10:00', '10:00'), isCorrectTimeRange('11:00', '10:00')]).toEqual([
      true,
      false,
    ]);
    expect([
      isCorrectDateRange('2024-06-01', '2024-06-01'),
      isCorrectDateRange('2024-06-02', '2024-06-01'),
    ]).toEqual([true, false]);
  });
});

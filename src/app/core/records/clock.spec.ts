import { isExpriedTime, setClock, toTime } from './clock';

describe('isExpriedTime', () => {
  afterEach(() => setClock());

  it.each([
    ['2026-03-05 09:30', false],
    ['2026-03-05 09:15', false],
    ['2026-03-05 08:30', true],
    ['2026-03-06 09:30', true],
  ])('takes half an hour from %s for over: %s', (stamp, isOver) => {
    setClock('2026-03-05 09:30');
    expect(isExpriedTime(toTime(stamp), 30 * 60 * 1000)).toBe(isOver);
  });
});

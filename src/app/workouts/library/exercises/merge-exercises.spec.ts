/*
 * Checks that paging through own and library exercises shows each match exactly once.
 */
import { MergedPages } from './merge-exercises';

const exercises = (count: number, from = 0) =>
  Array.from({ length: count }, (_, index) => ({ id: String(from + index), name: `Squat ${from + index}` }));

describe('the pages of exercises', () => {
  // With 45 own matches, pages 1 and 2 are full and need no library page. Page 3 holds the last 5
  // and library page 1, page 4 library page 2.
  it.each([
    [0, [1, 2]],
    [3, [1, 2]],
    [20, [1, 2]],
    [45, [null, null, 1, 2]],
  ])("start with %i of the business's own", (count, libraryPages) => {
    // 'Plank' doesn't match the search, so it must not add to the count.
    const pages = new MergedPages([...exercises(count), { id: 'x', name: 'Plank' }], 'squat');
    expect(libraryPages.map((_, index) => pages.libraryPage(index + 1))).toEqual(libraryPages);
    const ids = libraryPages.flatMap((page, index) =>
      pages.rows(index + 1, page ? exercises(20, 100 * page) : []).map(({ id }) => id),
    );
    expect(new Set(ids).size).toBe(count + 40);
    expect(ids).toHaveLength(count + 40);
  });

  it('show duplicates only once, in their first position', () => {
    const rows = new MergedPages(exercises(1), '').rows(1, exercises(2));
    expect(rows.map(({ id, is_custom_exercise }) => [id, is_custom_exercise])).toEqual([
      ['0', true],
      ['1', false],
    ]);
  });
});

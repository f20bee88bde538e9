/*
 * Checks that a text appears in two steps, plain words first and formatted HTML after an on-demand
 * import, and that a late result leaves a newer text alone.
 */
import { showMarkup } from './show-markup';

describe('showMarkup', () => {
  it('shows the words at once, and their formatting a moment later', async () => {
    const element = document.createElement('div');
    const shown = showMarkup(element, 'Tom &amp; <b>Jerry</b><img src="x" onerror="alert(1)">');
    // The promise isn't awaited yet: the words must be set before the function's first await.
    expect(element.innerHTML).toBe('Tom &amp; Jerry');
    await shown;
    expect(element.innerHTML).toBe(
      'Tom &amp; <b>Jerry</b><img src="x" style="max-width: 100%; box-sizing: border-box;">',
    );
  });

  it("doesn't replace a newer text", async () => {
    const element = document.createElement('div');
    const first = showMarkup(element, '<b>Old</b>');
    // Both calls start before the import resolves, so the element already holds "New" when the
    // first call compares it with "Old".
    await Promise.all([first, showMarkup(element, 'New')]);
    expect(element.innerHTML).toBe('New');
  });
});

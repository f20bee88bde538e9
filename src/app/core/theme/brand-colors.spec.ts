/*
 * Checks that brand and avatar colours stay readable, by exact results for known colours and by
 * measured contrast for a range of brands. The limits are written out here instead of imported, so
 * changing a constant in the implementation shows up as a failure.
 */
import { avatarColors, brandColors } from './brand-colors';
import { contrast } from './color-math';

describe('brandColors', () => {
  it('keeps the colours of the default brand', () => {
    // The second fill is the 60% mix of both colours, darkened until white text reaches 4.5. Both
    // fills already stand out from the dark page, so the modes share them.
    const fills = { fill: '#7956ec', secondFill: '#3f72cf' };
    expect(brandColors('#7956ec', '#2fb9f8', false)).toEqual({ ...fills, ink: '#7956ec' });
    expect(brandColors('#7956ec', '#2fb9f8', true)).toEqual({ ...fills, ink: '#a487ff' });
  });

  it.each([
    ['default', '#7956ec', '#2fb9f8', 'coloured'],
    ['green', '#0b5d3a', '#8bbf00', 'coloured'],
    ['yellow', '#ffe000', '#ff8e64', 'coloured'],
    ['pure blue', '#0000ff', '#00ffff', 'coloured'],
    ['black', '#000000', '#000000', 'var(--text)'],
    ['white', '#ffffff', '#ffffff', 'var(--text)'],
    ['grey', '#838c9e', '#616161', 'var(--text)'],
  ])('keeps a %s brand readable in light and dark mode', (_name, color, second, ink) => {
    for (const [dark, page, inkContrast] of [
      [false, '#ffffff', 4.5],
      [true, '#111419', 6.5],
    ] as const) {
      const brand = brandColors(color, second, dark);
      for (const fill of [brand.fill, brand.secondFill]) {
        expect(contrast(fill, '#ffffff')).toBeGreaterThanOrEqual(4.5);
        // Both limits can hold together: white on this page has a contrast of about 18.4, so a
        // fill raised to 1.9 against the page still leaves about 9.7 for white text.
        if (dark) expect(contrast(fill, page)).toBeGreaterThanOrEqual(1.9);
      }
      if (ink === 'coloured') expect(contrast(brand.ink, page)).toBeGreaterThanOrEqual(inkContrast);
      else expect(brand.ink).toBe(ink);
    }
  });

  it('makes a black brand lighter in dark mode, without a gradient', () => {
    expect(brandColors('#000', '#000000', true)).toMatchObject({ fill: '#454545', secondFill: '#454545' });
    expect(brandColors('#000', '', false)).toMatchObject({ fill: '#000000', secondFill: '#000000' });
  });

  // The second colour is valid here but must be ignored, or the default brand would get a foreign
  // gradient.
  it.each(['', 'red', '#12', '#12345g', '#7956ec80', undefined as unknown as string])(
    'uses the default brand for %j',
    (color) => expect(brandColors(color, '#00ff00', false)).toEqual(brandColors('#7956EC', '#2FB9F8', false)),
  );
});

describe('avatarColors', () => {
  // The third disc has a contrast of about 1.6 with white, below the limit of 1.7, so it keeps its
  // colour and gets dark initials.
  it.each([
    ['#838c9e', '#6e7789', '#ffffff'],
    ['#7956EC', '#7956ec', '#ffffff'],
    ['#EAC94C', '#eac94c', '#2e3947'],
    ['#fff', '#ffffff', '#2e3947'],
    ['no colour', '#6e7789', '#ffffff'],
  ])('keeps initials readable on %s', (disc, background, color) => {
    expect(avatarColors(disc)).toEqual({ background, color });
  });
});

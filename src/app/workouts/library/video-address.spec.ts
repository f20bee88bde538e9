/*
 * Pins down how video links are recognised, turned into addresses for an embedded player, and
 * chosen for the watch button.
 */
import { isVideoAddress, playerAddress, watchAddress } from './video-address';

/**
 * YouTube repeats a single video only if `playlist` names that video beside `loop=1`, hence the id
 * twice.
 */
const youtube = (id: string) => `https://www.youtube.com/embed/${id}?playlist=${id}&loop=1&rel=0`;
/**
 * `key` brings its own trailing `&`, so 'h=8272103f6e&' gives `?h=8272103f6e&byline=0`.
 */
const vimeo = (id: string, key = '') =>
  `https://player.vimeo.com/video/${id}?${key}byline=0&portrait=0&title=0&loop=1`;

describe('video addresses', () => {
  // In the row with two ids, `embed/second` wins over `v=first`. An id ends at `&`, `?` or `#`,
  // and a Vimeo key is found both as a second path part and as `h`. An address without a
  // recognisable id gives null.
  it.each([
    ['https://www.youtube.com/watch?v=a1_-B&t=5s', youtube('a1_-B')],
    ['https://youtu.be/a1?si=x', youtube('a1')],
    ['https://www.youtube.com/watch?v=first&x=embed/second', youtube('second')],
    ['youtube.com/watch?list=3&v=a1#t', youtube('a1')],
    ['https://evil.example/v/"><script>', youtube('%22%3E%3Cscript%3E')],
    ['https://www.youtube.com/feed', null],
    ['https://vimeo.com/video/123/x', vimeo('123')],
    ['https://player.vimeo.com/video/123', vimeo('123')],
    ['https://vimeo.com/123?share=copy', vimeo('123')],
    ['https://vimeo.com/123/8272103f6e?share=copy', vimeo('123', 'h=8272103f6e&')],
    ['https://player.vimeo.com/video/123?h=8272103f6e&badge=0', vimeo('123', 'h=8272103f6e&')],
    ['https://vimeo.com/channels', null],
    ['https://www.brighteon.com/embed/ab-1', 'https://www.brighteon.com/embed/ab-1'],
    ['https://brighteon.com/ab-1', 'https://www.brighteon.com/embed/ab-1'],
    ['brighteon', null],
    ['', null],
    [null, null],
  ])('get the embedded player for %s', (address, player) => {
    expect(playerAddress(address)).toBe(player);
  });

  it.each([
    ['https://youtu.be/a1', true],
    ['see www.site.org/v', true],
    ['a video', false],
    ['', false],
  ])('are recognised in "%s": %s', (text, isAddress) => {
    expect(isVideoAddress(text)).toBe(isAddress);
  });

  it("lead to the business's own link, or else to a search for the exercise", () => {
    const details = { custom_exercise_video_url: 'www.site.org/v' };
    expect(watchAddress({ name: 'Squat', video_link: 'https://a.org/1', details })).toBe('https://a.org/1');
    expect(watchAddress({ name: 'Squat', video_link: '', details })).toBe('https://www.site.org/v');
    expect(watchAddress({ name: 'Sled', qz_video_url: 'www.site.org/sled' })).toBe(
      'https://www.site.org/sled',
    );
    expect(watchAddress({ name: 'Sit & reach' })).toMatch(/results\?search_query=Sit%20%26%20reach$/);
  });
});

/*
 * Checks in three tables how a name is split, how it gains an extension that fits its type, and
 * which media type is accepted for it.
 */
import { acceptedType, openableName, splitName } from './file-name';

const [PDF, JPEG, PPT] = ['application/pdf', 'image/jpeg', 'application/vnd.ms-powerpoint'];

it.each([
  ['my.report.pdf', 'my.report', 'pdf'],
  ['archive.tar.gz', 'archive.tar', 'gz'],
  ['README', 'README', ''],
  ['.profile', '.profile', ''],
  ['ends.', 'ends.', ''],
])('splits %s into its name and extension', (name, stem, extension) =>
  expect(splitName(name)).toEqual({ stem, extension }),
);

// "my pdf notes" contains "pdf" but no dot, so it has no extension and gains one. "report.html"
// gains a second one, as its own doesn't lead to the PDF type.
it.each([
  ['report.pdf', PDF, 'report.pdf'],
  ['my pdf notes', PDF, 'my pdf notes.pdf'],
  ['photo.jpeg', JPEG, 'photo.jpeg'],
  ['IMG_0001.JPG', JPEG, 'IMG_0001.JPG'],
  ['slides.pps', PPT, 'slides.pps'],
  ['report.html', PDF, 'report.html.pdf'],
])('names %s (%s) so that it can be opened: %s', (name, type, openable) =>
  expect(openableName(name, type)).toBe(openable),
);

// "text/rtf" isn't accepted itself, so "notes.rtf" is matched by its extension.
it.each([
  ['a.pdf', PDF, PDF],
  ['no extension', PDF, PDF],
  ['notes.rtf', 'text/rtf', 'application/rtf'],
  ['notes.odt', '', 'application/vnd.oasis.opendocument.text'],
  ['film.mov', 'video/quicktime', undefined],
  ['page.html', 'text/html', undefined],
  ['old.bmp', 'image/bmp', undefined],
  ['a.constructor', '', undefined],
])('finds the accepted type of %s (%s)', (name, type, accepted) =>
  expect(acceptedType(name, type)).toBe(accepted),
);

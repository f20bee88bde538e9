import purifier from 'dompurify';
import { openExternalAddress } from './open-external-address';
import { embeddedPixels, isTooLarge } from './pictures';
import { readableMarkup } from './readable-markup';

/** What a written text may say of its own looks. Whatever could lie over the rest of the page isn't among it. */
const LOOKS = new RegExp(
  '^(?:(?:background-)?color|direction|display|line-height|list-style-type|vertical-align|white-space(?:-collapse)?|width' +
    '|font-(?:family|size|style|weight)|text-(?:align|transform|wrap-mode|decoration(?:-line|-style|-color)?)' +
    '|(?:margin|padding)-(?:top|right|bottom|left)|border-(?:collapse|spacing|.+-(?:color|style|width|radius)))$',
);
/** The largest number in a style, by its unit. */
const LARGEST = new Map<string, number>(Object.entries({ '': 900, px: 64, pt: 48, em: 3, rem: 4, '%': 200 }));
/** Classes are the app's own and would move a text anywhere; these belong to texts. */
const TEXT_CLASS = /^(?:ql-[\w-]+|text-danger|change_reccuring_record|inappbrowser-external-link)$/;
/** How many columns or rows a cell takes. A browser is busy for seconds with a table of millions. */
const SPANS = ['colspan', 'rowspan', 'span'];
const MOST_SPANNED = 50;

function isModest(value: string): boolean {
  const sizes = value.replace(/\b(?:rgb|hsl)a?\([^()]*\)/g, '');
  if (!value || sizes.includes('(')) return false;
  return [...sizes.matchAll(/(-?[\d.]+)([a-z%]*)/g)].every(
    ([, size, unit]) => Number(size) >= 0 && Number(size) <= (LARGEST.get(unit) ?? -1),
  );
}

/** Leaves a text its looks, but no way out of the place on the page where it stands. */
function keepInside(element: HTMLElement): void {
  const { style } = element;
  // All at once: taking one class after the other off a long list takes minutes.
  const classes = (element.getAttribute('class') ?? '').split(/\s+/).filter((name) => TEXT_CLASS.test(name));
  if (classes.length) element.setAttribute('class', classes.join(' '));
  else element.removeAttribute('class');
  for (const name of SPANS)
    if (parseInt(element.getAttribute(name) ?? '') > MOST_SPANNED) element.removeAttribute(name);
  // A label names its box by it. Neither may mean anything of the app's own, which a tap would reach.
  for (const name of ['id', 'for']) {
    const id = element.getAttribute(name)?.replace(/^(?!text-)/, 'text-');
    if (id && element.matches(name === 'id' ? 'input' : 'label')) element.setAttribute(name, id);
    else element.removeAttribute(name);
  }

  for (const name of [...style]) {
    const value = style.getPropertyValue(name);
    if (!LOOKS.test(name) || !(name === 'width' || isModest(value))) style.removeProperty(name);
  }
  // Lines as high as their letters, which would cover the lines around them; and no growth from element to element.
  if (/^(?:0|\.|\d+p)/.test(style.lineHeight)) style.lineHeight = '';
  const [, size, unit] = /^([\d.]+)(em|%)$/.exec(style.fontSize) ?? [];
  if (size) style.fontSize = `${Number(size) / (unit === '%' ? 100 : 1)}rem`;
  if (style.fontSize) style.lineHeight ||= '1.4';
  if (style.width || element.matches('img, video, [width]')) {
    style.maxWidth = '100%';
    style.boxSizing = 'border-box';
  }
  if (!style.length) element.removeAttribute('style');
}

/** Links leave the app, which they would replace otherwise. One without an address has it as its text. */
function leadOutside(link: HTMLElement): void {
  const address = openExternalAddress(link.getAttribute('href') ?? link.textContent);
  if (!address) return link.removeAttribute('href');
  link.setAttribute('href', address);
  link.setAttribute('target', '_blank');
  link.setAttribute('rel', 'noopener noreferrer');
}

/** Of the pictures in the text that is being cleaned. */
let pixels = 0;

/** Drops a picture that would take more memory than a phone has. */
function limitPicture(picture: HTMLElement): void {
  // A list of addresses for several sizes is never needed for a picture that is in the text itself.
  if (/data:/i.test(picture.getAttribute('srcset') ?? '')) picture.removeAttribute('srcset');
  const size = embeddedPixels(picture.getAttribute('src') ?? '');
  if (isTooLarge(pixels + size)) picture.removeAttribute('src');
  else pixels += size;
}

purifier.addHook('afterSanitizeAttributes', (element) => {
  keepInside(element as HTMLElement);
  if (element.matches('img, source')) limitPicture(element as HTMLElement);
  // Also the areas of a picture.
  if (element.matches('a, [href]')) leadOutside(element as HTMLElement);
  // Nobody reads what is typed into a text, but for who has sent it to learn a password.
  if (element.matches('input:not([type=checkbox], [type=radio])')) element.remove();
});

/**
 * The one way from a text that the business or the service has written to shown markup. Keeps formatting, looks, links
 * and check boxes; drops what could run, and what could reach beyond the element that shows it.
 */
export function cleanMarkup(markup: string | null | undefined): string {
  pixels = 0;
  return purifier.sanitize(readableMarkup(markup), {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'dialog', 'marquee', 'textarea', 'audio'],
    FORBID_ATTR: ['height', 'popover', 'popovertarget', 'slot', 'autoplay'],
  });
}

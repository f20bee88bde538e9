import purifier from 'dompurify';
import { openExternalAddress } from './open-external-address';
import { embeddedPixels, isTooLarge } from './pictures';
import { readableMarkup } from './readable-markup';

/** The styles that written texts can use. None of them can cover other parts of the page. */
const ALLOWED_STYLES = new RegExp(
  '^(?:(?:background-)?color|direction|display|line-height|list-style-type|vertical-align|white-space(?:-collapse)?|width' +
    '|font-(?:family|size|style|weight)|text-(?:align|transform|wrap-mode|decoration(?:-line|-style|-color)?)' +
    '|(?:margin|padding)-(?:top|right|bottom|left)|border-(?:collapse|spacing|.+-(?:color|style|width|radius)))$',
);
/** The largest number allowed in a style, by unit. */
const MAX_SIZES = new Map<string, number>(
  Object.entries({ '': 900, px: 64, pt: 48, em: 3, rem: 4, '%': 200 }),
);
/** The classes that written texts can use. Others could pick up the app's own styles. */
const TEXT_CLASS = /^(?:ql-[\w-]+|text-danger|change_reccuring_record|inappbrowser-external-link)$/;
/**
 * The attributes for how many columns or rows a cell spans. Millions would freeze the browser for seconds.
 */
const SPANS = ['colspan', 'rowspan', 'span'];
const MAX_SPAN = 50;

function isWithinLimits(value: string): boolean {
  const sizes = value.replace(/\b(?:rgb|hsl)a?\([^()]*\)/g, '');
  if (!value || sizes.includes('(')) return false;
  return [...sizes.matchAll(/(-?[\d.]+)([a-z%]*)/g)].every(
    ([, size, unit]) => Number(size) >= 0 && Number(size) <= (MAX_SIZES.get(unit) ?? -1),
  );
}

/** Keeps an element's formatting, but nothing that could move or draw it outside the text. */
function confineElement(element: HTMLElement): void {
  const { style } = element;
  // Set all classes at once: removing them one by one from a long list takes minutes.
  const classes = (element.getAttribute('class') ?? '').split(/\s+/).filter((name) => TEXT_CLASS.test(name));
  if (classes.length) element.setAttribute('class', classes.join(' '));
  else element.removeAttribute('class');
  for (const name of SPANS)
    if (parseInt(element.getAttribute(name) ?? '') > MAX_SPAN) element.removeAttribute(name);
  // Labels refer to check boxes by id. The prefix keeps them from matching ids of the app itself.
  for (const name of ['id', 'for']) {
    const id = element.getAttribute(name)?.replace(/^(?!text-)/, 'text-');
    if (id && element.matches(name === 'id' ? 'input' : 'label')) element.setAttribute(name, id);
    else element.removeAttribute(name);
  }

  for (const name of [...style]) {
    const value = style.getPropertyValue(name);
    if (!ALLOWED_STYLES.test(name) || !(name === 'width' || isWithinLimits(value)))
      style.removeProperty(name);
  }
  // Drop line heights that would make lines overlap. Font sizes in em would multiply in nested elements.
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

/** Opens links outside the app instead of replacing it. A link without a URL uses its text as the URL. */
function openOutsideApp(link: HTMLElement): void {
  const address = openExternalAddress(link.getAttribute('href') ?? link.textContent);
  if (!address) return link.removeAttribute('href');
  link.setAttribute('href', address);
  link.setAttribute('target', '_blank');
  link.setAttribute('rel', 'noopener noreferrer');
}

/** The total pixels of embedded pictures in the text being cleaned. */
let pixels = 0;

/** Removes an embedded picture if all of them together would need too much of the phone's memory. */
function limitPicture(picture: HTMLElement): void {
  // `srcset` offers a picture in several sizes, which an embedded picture never needs.
  if (/data:/i.test(picture.getAttribute('srcset') ?? '')) picture.removeAttribute('srcset');
  const size = embeddedPixels(picture.getAttribute('src') ?? '');
  if (isTooLarge(pixels + size)) picture.removeAttribute('src');
  else pixels += size;
}

purifier.addHook('afterSanitizeAttributes', (element) => {
  confineElement(element as HTMLElement);
  if (element.matches('img, source')) limitPicture(element as HTMLElement);
  // This includes the clickable areas of an image.
  if (element.matches('a, [href]')) openOutsideApp(element as HTMLElement);
  // The app never reads these fields. They could only be a trick to collect passwords.
  if (element.matches('input:not([type=checkbox], [type=radio])')) element.remove();
});

/**
 * Use this for all texts written by the business or the service before showing them as HTML. It keeps
 * formatting, links and check boxes, and removes scripts and anything that could affect the rest of the page.
 */
export function cleanMarkup(markup: string | null | undefined): string {
  pixels = 0;
  return purifier.sanitize(readableMarkup(markup), {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'dialog', 'marquee', 'textarea', 'audio'],
    FORBID_ATTR: ['height', 'popover', 'popovertarget', 'slot', 'autoplay'],
  });
}

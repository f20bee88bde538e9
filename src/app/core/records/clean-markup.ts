import purifier from 'dompurify';
import { openExternalAddress } from './open-external-address';
import { simplifyMarkup } from './simple-markup';

/** The styles that formatted texts can use. None of them can cover other parts of the page. */
const ALLOWED_STYLES = new RegExp(
  '^(?:display: (?!.*grid|contents)|(?:(?:background-)?color|direction|line-height|list-style-type|vertical-align|white-space(?:-collapse)?|width' +
    '|font-(?:family|size|style|weight)|text-(?:align|transform|wrap-mode|decoration(?:-line|-style|-color)?)' +
    '|(?:margin|padding)-(?:top|right|bottom|left)|border-(?:collapse|spacing|.+-(?:color|style|width|radius))):)',
);
/** The largest number allowed in a style, by unit. */
const MAX_SIZES = new Map<string, number>(
  Object.entries({ '': 900, px: 64, pt: 48, em: 3, rem: 4, '%': 200 }),
);
/** Browsers take a moment to look for each font that a phone doesn't have. */
const MAX_FONTS = 50;
/** The classes that formatted texts can use. Others could pick up the app's own styles. */
const TEXT_CLASS = /^(?:ql-[\w-]+|text-danger|change_reccuring_record|inappbrowser-external-link)$/;

/** The fonts in the text being cleaned. */
const fonts = new Set<string>();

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
  // Labels refer to check boxes by id. The prefix keeps them from matching ids of the app itself.
  for (const name of ['id', 'for']) {
    const id = element.getAttribute(name)?.replace(/^(?!text-)/, 'text-');
    if (id && element.matches(name === 'id' ? 'input' : 'label')) element.setAttribute(name, id);
    else element.removeAttribute(name);
  }

  for (const name of [...style]) {
    const value = style.getPropertyValue(name);
    if (!ALLOWED_STYLES.test(`${name}: ${value}`) || !(name === 'width' || isWithinLimits(value)))
      style.removeProperty(name);
  }
  // Blocks must stay apart, as `simplifyMarkup` only limits the elements of one line.
  if (style.display === 'inline') style.display = element.matches('div, li, p') ? 'inline-block' : '';
  // Drop line heights that would make lines overlap. Font sizes in em would multiply in nested elements.
  if (/^(?:0|\.|\d+p)/.test(style.lineHeight)) style.lineHeight = '';
  const [, size, unit] = /^([\d.]+)(em|%)$/.exec(style.fontSize) ?? [];
  if (size) style.fontSize = `${Number(size) / (unit === '%' ? 100 : 1)}rem`;
  if (style.fontSize) style.lineHeight ||= '1.4';
  if (style.width || element.matches('img, video, [width]')) {
    style.maxWidth = '100%';
    style.boxSizing = 'border-box';
  }
  for (const name of (style.fontFamily || element.getAttribute('face') || '').split(','))
    fonts.add(name.trim());
  if (fonts.size > MAX_FONTS) {
    style.fontFamily = '';
    element.removeAttribute('face');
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

purifier.addHook('afterSanitizeAttributes', (element) => {
  confineElement(element as HTMLElement);
  if (element.matches('a, [href]')) openOutsideApp(element as HTMLElement);
  // The app never reads these fields. They could only be a trick to collect passwords.
  if (element.matches('input:not([type=checkbox], [type=radio])')) element.remove();
});

/**
 * Use this for all texts written by the business or the service before showing them as HTML. It keeps
 * formatting, links and check boxes, and removes scripts and anything that could affect the rest of the page.
 */
export function cleanMarkup(markup: string | null | undefined): string {
  fonts.clear();
  return purifier.sanitize(simplifyMarkup(markup ?? '').markup, { USE_PROFILES: { html: true } });
}

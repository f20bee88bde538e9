import Quill, { Delta, Range } from 'quill/core';
import { AlignStyle } from 'quill/formats/align';
import { BackgroundStyle } from 'quill/formats/background';
import Blockquote from 'quill/formats/blockquote';
import Bold from 'quill/formats/bold';
import { ColorStyle } from 'quill/formats/color';
import { FontStyle } from 'quill/formats/font';
import Header from 'quill/formats/header';
import Image from 'quill/formats/image';
import Italic from 'quill/formats/italic';
import Link from 'quill/formats/link';
import List from 'quill/formats/list';
import { SizeStyle } from 'quill/formats/size';
import Strike from 'quill/formats/strike';
import Underline from 'quill/formats/underline';
import { cleanMarkup } from '@core/records/clean-markup';

// Written as styles instead of classes, as most of these texts are sent by email.
const STYLES = [AlignStyle, BackgroundStyle, ColorStyle, FontStyle, SizeStyle];
const TAGS = [Blockquote, Bold, Header, Image, Italic, Link, List, Strike, Underline];
Quill.register(
  Object.fromEntries([
    ...STYLES.map((style) => [`formats/${style.attrName}`, style]),
    ...TAGS.map((tag) => [`formats/${tag.blotName}`, tag]),
  ]),
  true,
);

/** The editor in `app-rich-text`. It is large, so it is only loaded when the first such field is shown. */
export class TextEditor {
  readonly #quill: Quill;
  readonly #changed: (isTextChange: boolean) => void;

  constructor(place: HTMLElement, label: string, changed: (isTextChange: boolean) => void) {
    this.#changed = changed;
    // The Tab key has to leave the field, or keyboard users would be stuck in it.
    place.addEventListener('keydown', (event) => event.key === 'Tab' && event.stopPropagation(), true);
    // Ignore pasted photos, as they would be stored inside the text.
    this.#quill = new Quill(place, { modules: { uploader: { handler: () => undefined } } });
    this.#quill.clipboard.addMatcher('script', () => new Delta());
    const { root } = this.#quill;
    for (const [name, value] of Object.entries({
      role: 'textbox',
      'aria-multiline': 'true',
      'aria-label': label,
    })) {
      root.setAttribute(name, value);
    }
    // A text set by code comes back in the editor's own HTML. That doesn't count as a change by the user.
    this.#quill.on('editor-change', (kind, _change, _before, source) =>
      changed(kind === 'text-change' && source !== 'silent'),
    );
  }

  /** Empty if there are neither words nor pictures, even if there are paragraphs. */
  get markup(): string {
    const isBlank = this.#quill
      .getContents()
      .ops.every(({ insert }) => typeof insert === 'string' && !insert.trim());
    if (isBlank) return '';
    // Quill returns all spaces as non-breaking, so that lines wouldn't wrap, and empty lines without a height.
    const markup = this.#quill
      .getSemanticHTML()
      .replaceAll('&nbsp;', ' ')
      .replaceAll('<p></p>', '<p><br></p>');
    return cleanMarkup(markup);
  }

  set markup(markup: string) {
    this.#quill.setContents(this.#quill.clipboard.convert({ html: cleanMarkup(markup) }), 'silent');
  }

  get isEmpty(): boolean {
    return this.#quill.getLength() < 2 && !this.#quill.getFormat(0)['list'];
  }

  /** The formats at the cursor. */
  get marks(): Readonly<Record<string, unknown>> {
    const selection = this.#quill.getSelection();
    return selection ? this.#quill.getFormat(selection) : {};
  }

  mark(name: string, value: unknown): void {
    this.#quill.focus();
    this.#quill.format(name, value, 'user');
    this.#changed(false);
  }

  /** Turns the selected words into a link, or inserts the address if none are selected. */
  link(typed: string): void {
    // Websites have an "@" too, but only in their path.
    const scheme = /^[^/]+@/.test(typed) ? 'mailto:' : 'https://';
    const address = /^[a-z]+:/i.test(typed) ? typed : scheme + typed;
    const { index, length } = this.#quill.getSelection(true);
    if (length) this.#quill.formatText(index, length, 'link', address, 'user');
    else this.#quill.insertText(index, typed, 'link', address, 'user');
  }

  /** Removes the links from the selected words, or the link at the cursor. */
  unlink(): void {
    const { index, length } = this.#quill.getSelection(true);
    const range = length ? new Range(index, length) : (this.#linkAt(index) ?? this.#linkAt(index - 1));
    if (range) this.#quill.formatText(range, 'link', false, 'user');
  }

  #linkAt(index: number): Range | null {
    const [link, offset] = this.#quill.scroll.descendant(Link, Math.max(index, 0));
    return link && new Range(index - offset, link.length());
  }
}

import {
  Component,
  DestroyRef,
  type ElementRef,
  afterNextRender,
  effect,
  inject,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline, linkOutline } from 'ionicons/icons';
import { SafePipe } from '@core/pipes/safe.pipe';
import { markControls } from '../field/mark-controls';
import type { TextEditor } from './text-editor';

addIcons({ checkmarkOutline, linkOutline });

const MARKS = [
  { name: 'bold', title: 'Bold' },
  { name: 'italic', title: 'Italic' },
  { name: 'underline', title: 'Underline' },
  { name: 'strike', title: 'Strikethrough', isFurther: true },
];

/** The first value of each is the default, which isn't written into the text. */
const FORMATS = [
  { name: 'size', title: 'Size', values: { '': 'Normal', '10px': 'Small', '18px': 'Large', '32px': 'Huge' } },
  { name: 'font', title: 'Font', values: { '': 'Sans Serif', serif: 'Serif', monospace: 'Monospace' } },
  {
    name: 'align',
    title: 'Alignment',
    values: { '': 'Left', center: 'Center', right: 'Right', justify: 'Justify' },
  },
  { name: 'list', title: 'List', values: { '': 'No list', ordered: 'Numbers', bullet: 'Bullets' } },
].map((format) => ({ ...format, values: Object.entries(format.values) }));

const COLORS = [
  { name: 'color', title: 'Text' },
  { name: 'background', title: 'Background' },
];

/**
 * A field for formatted text, such as notes and messages. Returns HTML, or "" if there are no words. The toolbar is at
 * the bottom, next to the keyboard. `hasAllTools` adds fonts, colours and lists, for emails to clients.
 */
@Component({
  selector: 'app-rich-text',
  imports: [IonIcon, SafePipe],
  templateUrl: './rich-text.component.html',
  styleUrls: ['../controls/form-line.css', './rich-text.component.css'],
  host: { '[class.wrong]': 'hasError()' },
})
export class RichTextComponent {
  readonly markup = model<string | null | undefined>('');
  readonly label = input('');
  readonly placeholder = input('');
  readonly hasAllTools = input(false);
  readonly hasError = input(false);

  protected readonly allMarks = MARKS;
  protected readonly formats = FORMATS;
  protected readonly colors = COLORS;
  protected readonly place = viewChild.required<ElementRef<HTMLElement>>('place');
  protected readonly address = viewChild<ElementRef<HTMLInputElement>>('address');
  protected readonly editor = signal<TextEditor | null>(null);
  protected readonly marks = signal<TextEditor['marks']>({});
  protected readonly isEmpty = signal(true);
  protected readonly isLinking = signal(false);
  /** The text as it was set, and in the editor's own HTML. */
  readonly #original = signal({ markup: '', written: '' });

  constructor() {
    let isWanted = true;
    inject(DestroyRef).onDestroy(() => (isWanted = false));
    afterNextRender(async () => {
      const { TextEditor } = await import('./text-editor');
      if (!isWanted) return;
      const label = this.label() || this.placeholder();
      const editor = new TextEditor(this.place().nativeElement, label, (isTextChange) =>
        this.#read(editor, isTextChange),
      );
      this.editor.set(editor);
    });
    effect(() => {
      const [editor, markup] = [this.editor(), this.markup() ?? ''];
      // `markup` also changes when the user types.
      if (!editor || markup === this.#textOf(editor)) return;
      editor.markup = markup;
      this.#original.set({ markup, written: editor.markup });
      this.isEmpty.set(editor.isEmpty);
    });
    effect(() => this.address()?.nativeElement.focus());
    markControls(() => Boolean(this.editor()) && this.hasError(), '.text');
  }

  #read(editor: TextEditor, isTextChange: boolean): void {
    this.marks.set(editor.marks);
    if (!isTextChange) return;
    this.isEmpty.set(editor.isEmpty);
    this.markup.set(this.#textOf(editor));
  }

  /** Returns the original text if the user has undone all changes, so that nothing has to be saved. */
  #textOf({ markup }: TextEditor): string {
    const original = this.#original();
    return markup === original.written ? original.markup : markup;
  }

  protected tapLink(): void {
    if (this.marks()['link']) this.editor()?.unlink();
    else this.isLinking.set(true);
  }

  protected link(typed: string): void {
    this.isLinking.set(false);
    if (typed.trim()) this.editor()?.link(typed.trim());
  }
}

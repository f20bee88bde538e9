/*
 * Drives the field through its page elements: one test edits the text and reads the markup back,
 * the other sends touches to the scrolling part.
 */
import { TestBed } from '@angular/core/testing';
import { RichTextComponent } from './rich-text.component';

it('returns the original text once all changes are undone', async () => {
  const original = '<div>Bring <b>water</b></div>';
  const field = TestBed.createComponent(RichTextComponent);
  field.componentRef.setInput('markup', original);
  const { markup } = field.componentInstance;
  const element = field.nativeElement as HTMLElement;
  // The editor is imported after the first render, so its content appears later, with the bold tag
  // turned into a strong one.
  await vi.waitFor(() => expect(element.querySelector('.ql-editor strong')).not.toBeNull());
  const type = async (word: string, expected: string) => {
    (element.querySelector('.ql-editor strong') as HTMLElement).textContent = word;
    await vi.waitFor(() => expect(markup()).toBe(expected));
    await field.whenStable();
  };
  await type('water!', '<p>Bring <strong>water!</strong></p>');
  // The editor's HTML now equals what it first made of the original, so the original comes back,
  // with its div.
  await type('water', original);
  await type('tea', '<p>Bring <strong>tea</strong></p>');
});

it('can be scrolled back up without pulling the page down', () => {
  const element = TestBed.createComponent(RichTextComponent).nativeElement as HTMLElement;
  const text = element.querySelector('.text') as HTMLElement;
  const pull = vi.fn();
  element.addEventListener('touchstart', pull);
  // One touch at the top and one at 50 pixels down: just one of them may reach the host.
  for (const scrolled of [0, 50]) {
    text.scrollTop = scrolled;
    text.dispatchEvent(new Event('touchstart', { bubbles: true }));
  }
  expect(pull).toHaveBeenCalledOnce();
});

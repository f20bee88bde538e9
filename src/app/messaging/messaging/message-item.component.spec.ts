/*
 * Renders a message row and checks that its preview shows plain words.
 */
import { TestBed } from '@angular/core/testing';
import { MessageModel } from '../message.model';
import { MessageItemComponent } from './message-item.component';

// The last two texts are cut at 100 characters: 97 letters plus "&am", which is dropped as
// incomplete, or plus "<b>", which becomes a space.
it.each([
  ['<p>Tom &amp; &lt;i&gt;Jerry&lt;/i&gt;</p>', 'Tom & <i>Jerry</i>'],
  [`${'W'.repeat(97)}&amp; more`, 'W'.repeat(97)],
  [`${'W'.repeat(97)}<b>more</b>`, 'W'.repeat(97)],
])('shows %s as it was written', async (body_message, text) => {
  const fixture = TestBed.createComponent(MessageItemComponent);
  fixture.componentRef.setInput('message', new MessageModel({ body_message }));
  await fixture.whenStable();
  const shown = (fixture.nativeElement as HTMLElement).querySelector('.row-text span:last-child');
  expect(shown?.textContent.trim()).toBe(text);
});

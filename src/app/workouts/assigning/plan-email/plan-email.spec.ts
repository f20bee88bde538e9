/*
 * Checks the request fields and the notice text as plain functions, and the hint about an empty
 * text in the rendered component.
 */
import { TestBed } from '@angular/core/testing';
import { PlanEmailTextComponent } from './plan-email-text.component';
import { noAddressText, toEmailRequest } from './plan-email';

it("sends the email with the edited text, or else with the service's default", () => {
  expect(toEmailRequest({ isOn: false, text: 'Hi' })).toEqual({ email_training_assigns: 0 });
  // Null means that no text was loaded or edited, so no body is sent along.
  expect(toEmailRequest({ isOn: true, text: null })).toEqual({ email_training_assigns: 1 });
  expect(toEmailRequest({ isOn: true, text: 'Hi' })).toEqual({
    email_training_assigns: 1,
    'workout-sendemail-preview': 'Hi',
    workout_email_use_body: 1,
  });
  // An empty text turns the email off even though the switch is on.
  expect(toEmailRequest({ isOn: true, text: '' })).toEqual({ email_training_assigns: 0 });
});

it('names the clients without an email address if several are selected', () => {
  const ana = { first: 'Ana', last: 'Lee', email: '' };
  // Ben's address is a single space, which must count as missing.
  const [ben, tom] = [
    { first: 'Ben', email: ' ' },
    { first: 'Tom', email: 'tom@example.com' },
  ];
  // The fourth case has one client of two without an address: the sentence is singular, but the
  // name is needed to tell which one.
  const cases = [[], [tom], [ana], [ana, tom], [ana, tom, ben]].map(noAddressText);
  expect(cases).toEqual([
    '',
    '',
    'This client has no email address saved on profile.',
    'This client has no email address saved on profile. Ana Lee',
    'These clients have no email address saved on profile. Ana Lee, Ben',
  ]);
});

it('says that an empty email is not sent, even before the text is opened', async () => {
  const fixture = TestBed.createComponent(PlanEmailTextComponent);
  // The input is required, so it must be set before the first rendering reads it.
  fixture.componentRef.setInput('text', '');
  await fixture.whenStable();
  // The editor is still closed here, so the hint must stand outside the preview branch of the
  // template.
  expect((fixture.nativeElement as HTMLElement).textContent).toContain('no email will be sent');
});

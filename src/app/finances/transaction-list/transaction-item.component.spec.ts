/*
 * Renders single transaction rows and checks their visible text and badge classes. Each test
 * passes raw fields to `draw`, which builds the model and the component, so the model's reading of
 * the fields is tested together with the template.
 */
import { TestBed } from '@angular/core/testing';
import { BusinessService } from '@core/people/business.service';
import { ClientModel } from '@core/people/client.model';
import { TransactionModel } from '../transaction.model';
import { TransactionItemComponent } from './transaction-item.component';

/**
 * Replaces the business service with a stub that has just the one method. The inputs are set
 * before the first wait, so the returned element shows the finished row.
 */
const draw = async (row: object, inputs: object = {}): Promise<HTMLElement> => {
  const business = { isIncludeGocardless: () => true };
  TestBed.configureTestingModule({ providers: [{ provide: BusinessService, useValue: business }] });
  const fixture = TestBed.createComponent(TransactionItemComponent);
  for (const [name, value] of Object.entries({ ...inputs, transaction: new TransactionModel(row) }))
    fixture.componentRef.setInput(name, value);
  await fixture.whenStable();
  return fixture.nativeElement as HTMLElement;
};

it('shows a payment that is not yet sent to the bank in orange', async () => {
  const row = await draw({ is_payment: true, status: 'Pending to sent' }, { showStatus: true });
  expect(row.querySelector('.badge.orange')?.textContent).toBe('Pending to be sent');
});

// The sign shows the effect for the client's balance and not the sign of the stored amount: a
// charge of 10 gets a minus, and a charge of -10 is a discount with a plus.
it.each([
  [{ is_payment: true, amount: 10 }, '+ 10.00', 'Payment'],
  [{ amount: 10 }, '- 10.00', 'Charge'],
  [{ amount: -10 }, '+ 10.00', 'Discount'],
])('shows the amount of %o with a plus or minus sign', async (fields, amount, kind) => {
  const row = await draw(fields);
  expect(row.querySelector('.amount')?.textContent.trim()).toBe(amount);
  expect(row.querySelector('.badge')?.textContent).toBe(kind);
});

// A refund of 50 out of 50 is named without an amount, while 30 out of 50 has to state it.
it.each([
  [50, '(Refunded)'],
  [30, '(30.00 refunded)'],
])('shows how much of a payment of 50 was refunded: %s', async (refunded_amount, text) => {
  const row = await draw({ is_payment: true, amount: 50, status: 'refunded', refunded_amount });
  expect(row.textContent).toContain(text);
});

it("names only other clients on a client's own page", async () => {
  const [client, other] = [
    { id: '1', full_name: 'Ben Carter' },
    { id: '2', full_name: 'Ada Carter' },
  ];
  const texts = async (whose: object) =>
    (await draw({ client: new ClientModel(whose) }, { client })).textContent;
  // Both clients share a surname, so its absence shows that no name was drawn at all.
  expect(await texts(client)).not.toContain('Carter');
  // The test module can't be configured again once a component was created, and this test calls
  // `draw` twice.
  TestBed.resetTestingModule();
  expect(await texts(other)).toContain('Ada Carter');
});

it.each([
  ['Failed', 'badge danger'],
  ['Fatal_dishonour', 'badge danger'],
  ['Cancelled', 'badge'],
  ['Late failure settled', 'badge'],
])('does not show a payment as received if its status is "%s"', async (status, look) => {
  const row = await draw({ is_payment: true, amount: 20, status });
  // Money that didn't arrive gets neither a plus nor a minus. The badge shows the status instead
  // of "Payment", with its underscore turned into a space, and is red just for the first two.
  expect(row.querySelector('.amount')?.className).toBe('amount settled');
  expect(row.querySelector('.amount')?.textContent.trim()).toBe('20.00');
  const badge = row.querySelector('.badge');
  expect([badge?.textContent, badge?.className.trim()]).toEqual([status.replace('_', ' '), look]);
});

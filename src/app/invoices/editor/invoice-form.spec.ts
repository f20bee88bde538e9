/*
 * Checks the calculations behind the invoice editor without rendering a component: lines are
 * built, merged, edited, stored and read back, and an invoice is validated and turned into request
 * fields. The tests share a few lines and one invoice, which works because the line functions
 * return new arrays and changed invoices are built as new models. Amounts are traced in all three
 * tax modes, since a line holds its price including tax while the user may see and type it without
 * tax. The last tests cover the email confirmation and the default due date.
 */
import { changeLine, customLine, readLine, sumsOf, toLine, withLines, withoutLine } from '../invoice-line';
import { InvoiceModel } from '../invoice.model';
import { priceShownAs } from '../invoice-tax';
import { isSent } from '../mail-outcome';
import { InvoiceSettingsModel } from '../invoice-settings.model';
import { asSaved, defaultDueDate, errorsIn, issueDate, toPreview, toSave } from './invoice-form';

/**
 * The booking and the product have the same id, but their keys are "event 7" and "product 7", so
 * neither counts as a duplicate of the other.
 */
const booked = toLine({ id: '7', type: 'event', description: 'Personal training', original_cost: 65 });
const product = toLine({ id: '7', type: 'product', description: 'T-shirt', original_cost: 35.1 });
const custom = customLine('Plan', 15.2);

describe('invoice lines', () => {
  it('are added only once each, except for custom items', () => {
    // toLine derives the key again from type and id, which gives "event 7". The line already on
    // the invoice wins, so the price stays 65 and doesn't become 70.
    const again = toLine({ ...booked, original_cost: 70 });
    // Equal text and price don't make a duplicate: each custom item gets its own numbered key, so
    // both stay.
    const second = customLine('Plan', 15.2);
    const lines = withLines(withLines([], [booked, custom]), [again, product, custom, second]);
    expect(lines).toEqual([booked, custom, product, second]);
  });

  it('are the same after saving and loading the invoice', () => {
    const saved = asSaved(new InvoiceModel({ id: '1001' }), [booked, product, custom]);
    expect(saved.total).toBe(115.3);
    const back = new InvoiceModel(JSON.parse(JSON.stringify(saved)) as object).listitem.map(readLine);
    // Keys aren't stored, so a custom item gets a new number when it is loaded. Blanking the keys
    // leaves only the stored content to compare.
    const withoutKeys = (lines: readonly object[]) => lines.map((line) => ({ ...line, key: '' }));
    expect(withoutKeys(back)).toEqual(withoutKeys([booked, product, custom]));
    // Lines with an id get the same key after loading, so adding the same booking and product
    // again changes nothing.
    expect(withLines(back, [booked, product])).toEqual(back);
  });
});

describe('invoice amounts', () => {
  const first = toLine({ id: '1', type: 'event', description: 'Class', original_cost: 110 });
  const second = toLine({ id: '2', type: 'event', description: 'Class', original_cost: 55 });
  const third = customLine('Plan', 9.95);

  // With 10% tax, before and after the changes.
  it.each([
    {
      tax: 'inclusive',
      before: { shown: [110, 55], tax: 15, total: 165 },
      after: { shown: [200, 55, 9.95], tax: 24.09, total: 264.95 },
    },
    {
      tax: 'exclusive',
      before: { shown: [100, 50], tax: 15, total: 165 },
      after: { shown: [200, 50, 9.05], tax: 25.9, total: 284.95 },
    },
    {
      tax: 'none',
      before: { shown: [110, 55], tax: 0, total: 165 },
      after: { shown: [200, 55, 9.95], tax: 0, total: 264.95 },
    },
  ] as const)(
    'are updated when a line is edited, added or removed, with $tax tax',
    ({ tax, before, after }) => {
      const original = [first, second];
      expect(sumsOf(original, tax, 10)).toEqual(before);
      // In exclusive mode, a typed 200 is stored as 220 at 10%. In the other modes, it is stored
      // as 200.
      const typed = changeLine(original, first.key, { original_cost: priceShownAs(200, tax, 10) });
      const more = withLines(typed, [third]);
      // For exclusive, the total is 220 + 55 + 9.95 = 284.95 and the tax is 20 + 5 + 0.90 = 25.90.
      // For inclusive, the tax is taken once from 264.95, which gives 24.09.
      expect(sumsOf(more, tax, 10)).toEqual(after);
      // The mode only changes what is shown. The stored prices include tax, so the total must not
      // move when the user switches.
      for (const other of ['inclusive', 'exclusive', 'none'] as const)
        expect(sumsOf(more, other, 10).total, other).toBe(after.total);
      // Typing the amount first shown must restore the exact price: 100 without tax becomes 110
      // again.
      const back = changeLine(more, first.key, { original_cost: priceShownAs(before.shown[0], tax, 10) });
      expect(sumsOf(withoutLine(back, third.key), tax, 10)).toEqual(before);
    },
  );
});

describe('a saved invoice', () => {
  const invoice = new InvoiceModel({
    client_id: '3',
    date: '2026-03-10',
    due_date: '2026-03-24 08:15:00',
    tax_deduct_type: 'exclusive',
    email_option: 'scheduled',
    scheduletime: '2026-03-11 09:00',
  });

  it('has its dates, prices including tax, and an email time only if it is emailed', () => {
    // The invoice has the option "scheduled" and a time, but email_to_client isn't set, so neither
    // may reach the request.
    expect(toSave(invoice, [booked, custom], false)).toMatchObject({
      invoice_date: '2026-03-10 00:00:00',
      due_date: '2026-03-24',
      email_option: 'now',
      scheduletime: null,
      invoice_charges: [
        { id: '7', type: 'event', description: 'Personal training', charge: 65 },
        { id: null, type: 'product', description: 'Plan', charge: 15.2 },
      ],
    });
    // The spread copies the fields of the model, not its getters, so the new model calculates
    // those from its own data.
    const mailed = new InvoiceModel({ ...invoice, email_to_client: true, id: '1001' });
    expect(toSave(mailed, [custom], true)).toMatchObject({
      invoice_id: '1001',
      email_option: 'scheduled',
      scheduletime: '2026-03-11 09:00:00',
      enable_business_name: true,
    });
    expect(toPreview(invoice, [custom], true)).not.toHaveProperty('invoice_id');
  });

  it.each([
    ['2026-03-10', '2026-03-10 16:00:00'],
    ['2026-03-11', '2026-03-11'],
  ])('keeps the time of its issue date unless the day changes: %s', (day, expected) => {
    // On the same day, the original value is returned with its time. Another day comes without a
    // time.
    expect(issueDate(day, '2026-03-10 16:00:00')).toBe(expected);
  });

  it('is only partially paid if items are added after payment', () => {
    // The new total is 65 + 15.2 + 5 = 85.2, so 5 remains due. If asSaved kept the status "Paid",
    // isPaid would still be true, because a paid amount with that status is enough.
    const paid = new InvoiceModel({ ...invoice, id: '1001', total: 80.2, paid: 80.2, status: 'Paid' });
    const saved = asSaved(paid, [booked, custom, customLine('Chalk', 5)]);
    expect([saved.isPaid, saved.isPartiallyPaid, saved.remainTotal]).toEqual([false, true, 5]);
  });

  it.each([
    ['a readable time', { email_to_client: true }, []],
    ['no readable time', { email_to_client: true, scheduletime: 'tomorrow' }, ['time']],
    ['no time, but no email either', { scheduletime: '' }, []],
    ['no issue date', { date: '' }, ['date']],
  ])('is checked for errors: %s', (_, fields, expected) => {
    // errorsIn returns both fields each time, with false for a valid one, so only the names with a
    // message are kept.
    const errors = Object.entries(errorsIn(new InvoiceModel({ ...invoice, ...fields })));
    expect(errors.filter(([, error]) => error).map(([name]) => name)).toEqual(expected);
  });

  it.each([
    [{ success: true, details: [{ is_sent: true }] }, true],
    [{ success: true, details: { 1001: { is_sent: '1' } } }, true],
    [{ success: true, details: [{ is_sent: false }] }, false],
    [{ success: true }, false],
  ])('counts as emailed only if the service confirms it: %j', (payload, expected) => {
    expect(isSent(payload)).toBe(expected);
  });
});

it.each([
  [{ include_invoice_default_due_date: 1, invoice_default_due_date: '14' }, '2027-01-07'],
  [{ include_invoice_default_due_date: 1, invoice_default_due_date: 0 }, '2026-12-24'],
  [{ include_invoice_default_due_date: 0, invoice_default_due_date: 14 }, '2026-12-25'],
])('a new invoice is due after the payment term in the settings: %o', (settings, due) => {
  // 14 days after 24 December is 7 January. A term of 0 keeps the issue day, and with the term
  // switched off its 14 days are ignored and the next day is used.
  expect(defaultDueDate(new InvoiceSettingsModel(settings), '2026-12-24 23:30:00')).toBe(due);
});

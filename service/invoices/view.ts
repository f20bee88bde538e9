/*
 * Renders a prepared invoice twice: as a string of markup with inline styles, and as a list of
 * parts that becomes a PDF file. Both take the sender from `letterheadOf` and the rest from the
 * same `InvoiceDocument`, whose amounts are formatted here but not calculated. The markup is put
 * together from small helpers that each return a fragment, and empty fragments are dropped at the
 * end. The two renderings share no layout code, so a row added to one has to be added to the other
 * as well.
 */
import { escapeText } from '../../src/app/core/records/markup.ts';
import { formatMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import type { FileToSend } from '../core/files.ts';
import type { PdfDocument, PdfPart } from '../core/pdf-parts.ts';
import { documentFile } from '../core/pdf.ts';
import { letterheadOf } from '../settings/invoicing.ts';
import type { InvoiceDocument } from './document.ts';

const QUIET = 'color: #676b75; font-size: 13px';
/**
 * The font name is in single quotes because the text ends up in `style` attributes with double
 * quotes. A double quote here would end the attribute early.
 */
const FIGURES = "font-family: 'Roboto Condensed', Lato, sans-serif; font-weight: 700; font-size: 15px";
/** Text in a separate table only wraps if it is too large to fit. */
const TABLE = 'width: 100%; border-collapse: collapse';
const LINE = 'border-top-width: 1px; border-top-style: solid; border-top-color: #d3d7de';
/**
 * Contains the font size of `FIGURES`. A size that should win has to be written after it in the
 * same attribute, as `sum` does.
 */
const AMOUNT = `text-align: right; vertical-align: top; padding-left: 12px; ${FIGURES}`;
const CELL = 'padding-top: 8px; padding-bottom: 8px; vertical-align: top';

/** Keeps the line breaks of typed text. */
const linesOf = (text: string) => escapeText(text).replaceAll('\n', '<br>');

/** Lets an email address wrap after "@" and before dots on a narrow screen. */
const withBreaks = (line: string) => escapeText(line).replace(/@|(?=\.)/g, '$&<wbr>');

/**
 * The name and the lines are escaped here, but the label is inserted as markup. Empty lines are
 * dropped first, so a client without an address leaves no blank line above the email address.
 */
const party = (label: string, name: string, lines: readonly string[]) =>
  `<td style="width: 50%; vertical-align: top; padding-top: 14px; padding-right: 10px"><span style="${QUIET}">${label}</span><br>${[
    `<b>${escapeText(name)}</b>`,
    ...lines.filter(Boolean).map(withBreaks),
  ].join('<br>')}</td>`;

/** Several facts share a row if there is room. */
const fact = (label: string, value: string) =>
  `<span style="display: inline-block; padding-top: 8px; padding-bottom: 8px; padding-right: 12px; white-space: nowrap"><span style="${QUIET}">${label}</span><br><span style="${FIGURES}">${escapeText(value)}</span></span>`;

/**
 * Label and amount are inserted as markup, which lets the last row use bold type, so callers have
 * to escape any typed text such as the name of a tax.
 */
const sum = (label: string, amount: string, size = 15) =>
  `<tr><td style="width: 20%"></td><td style="padding-top: 8px">${label}</td><td style="padding-top: 8px; ${AMOUNT}; font-size: ${size}px">${amount}</td></tr>`;

/** The invoice as markup, designed for a white background. */
export function viewOf(context: Context, invoice: InvoiceDocument): string {
  // Named in the heading of the amounts and beside the amount due. The other rows show bare
  // figures.
  const { currency } = context.business;
  const { sender, lines } = letterheadOf(context, invoice);
  const figure = (amount: number) => formatMoney('', amount);
  const logo = invoice.logo
    ? `<img src="${escapeText(invoice.logo)}" alt="" width="48" style="border-radius: 8px">`
    : '';
  const rows = invoice.lines.map(
    ({ description, amount }) =>
      `<tr><td style="${LINE}; ${CELL}">${linesOf(description)}</td><td style="${LINE}; ${CELL}; ${AMOUNT}">${figure(amount)}</td></tr>`,
  );
  // Optional pieces give an empty or zero value if there is nothing to show, and the filter
  // removes them. Without it, a pending amount of 0 would be joined into the markup as "0". Tags
  // are opened and closed in different strings, so those strings have to stay unconditional.
  return [
    `<table style="${TABLE}"><tbody><tr><td><h2>${invoice.title}</h2></td><td style="text-align: right">${logo}</td></tr></tbody></table>`,
    `<table style="${TABLE}"><tbody><tr>`,
    party('From:', sender, lines),
    party('Bill To:', invoice.billTo, [invoice.clientAddress, invoice.clientEmail]),
    '</tr></tbody></table><div style="margin-top: 16px; padding-left: 10px; background-color: #f1f3f6">',
    fact('Invoice #:', invoice.number),
    fact('Invoice date:', invoice.date),
    invoice.dueDate && fact('Due date:', invoice.dueDate),
    '</div>',
    invoice.reference && `<p style="margin-top: 12px">${escapeText(invoice.reference)}</p>`,
    `<table style="${TABLE}; margin-top: 8px"><tbody>`,
    `<tr><td style="${CELL}; ${QUIET}">Description</td><td style="${CELL}; ${QUIET}; text-align: right">Amount ${escapeText(currency)}</td></tr>`,
    `</tbody></table><table style="${TABLE}"><tbody>`,
    ...rows,
    `</tbody></table><table style="${TABLE}; ${LINE}"><tbody>`,
    invoice.taxText && sum(escapeText(invoice.taxText), figure(invoice.tax)),
    sum('Total', figure(invoice.total)),
    sum('Less amount paid', figure(invoice.paid)),
    invoice.pending && sum('On its way', figure(invoice.pending)),
    `</tbody></table><table style="${TABLE}"><tbody>`,
    sum('<b>Amount due</b>', `${escapeText(currency)} ${figure(invoice.due)}`, 18),
    '</tbody></table>',
    invoice.message && `<p style="margin-top: 16px">${linesOf(invoice.message)}</p>`,
    invoice.paymentDetails &&
      `<h3 style="margin-top: 16px; font-size: 16px">Payment info</h3><p>${linesOf(invoice.paymentDetails)}</p>`,
  ]
    .filter(Boolean)
    .join('');
}

/**
 * The parts are built before the promise exists, so an error in building them is thrown at once
 * and isn't a rejection.
 */
export const invoicePdf = (context: Context, invoice: InvoiceDocument): Promise<FileToSend> =>
  documentFile(invoiceDocument(context, invoice));

export function invoiceDocument(context: Context, invoice: InvoiceDocument): PdfDocument {
  const price = (amount: number) => context.price(amount);
  // The tax and pending rows are spread in, so that they leave no empty row when absent. `as
  // const` keeps each one a pair of label and price rather than a list of strings.
  const parts: PdfPart[] = [
    letterheadOf(context, invoice),
    { title: invoice.title, value: price(invoice.due) },
    {
      facts: [
        ['Invoice number', invoice.number],
        ['Invoice date', invoice.date],
        ['Due date', invoice.dueDate],
        ['Bill to', [invoice.billTo, invoice.clientAddress, invoice.clientEmail].filter(Boolean).join('\n')],
        ['Reference', invoice.reference],
      ],
    },
    {
      columns: [
        { title: 'Description', share: 4 },
        { title: `Amount ${context.business.currency}`, isNumber: true },
      ],
      rows: invoice.lines.map(({ description, amount }) => [description, price(amount)]),
    },
    {
      totals: [
        ...(invoice.taxText ? [[invoice.taxText, price(invoice.tax)] as const] : []),
        ['Total', price(invoice.total)],
        ['Less amount paid', price(invoice.paid)],
        ...(invoice.pending ? [['On its way', price(invoice.pending)] as const] : []),
        ['Amount due', price(invoice.due)],
      ],
    },
  ];
  if (invoice.message) parts.push({ text: invoice.message });
  // Both parts are added together, so the heading can't appear without the details under it.
  if (invoice.paymentDetails) parts.push({ heading: 'Payment info' }, { text: invoice.paymentDetails });
  return { title: `Invoice ${invoice.number}`, parts };
}

import { escapeText } from '../../src/app/core/records/markup.ts';
import type { Context } from '../core/context.ts';
import type { FileToSend } from '../core/files.ts';
import { pdfFile } from '../core/pdf.ts';
import type { PdfPart } from '../core/pdf.ts';
import type { InvoiceDocument } from './document.ts';

const QUIET = 'color: #676b75; font-size: 13px';
const TABLE = 'width: 100%; border-collapse: collapse; margin-top: 16px';
const LINE = 'border-top-width: 1px; border-top-style: solid; border-top-color: #e2e5ea';
const AMOUNT = 'text-align: right; vertical-align: top; white-space: nowrap; padding-left: 12px';

/** What people typed in several lines. */
const linesOf = (text: string) => escapeText(text).replaceAll('\n', '<br>');

const block = (label: string, ...lines: readonly string[]) =>
  `<td style="width: 50%; vertical-align: top; padding-right: 12px"><span style="${QUIET}">${label}</span><br>${lines
    .filter(Boolean)
    .join('<br>')}</td>`;

/** The invoice as a page for people, on white paper. */
export function viewOf(context: Context, invoice: InvoiceDocument): string {
  const price = (amount: number) => escapeText(context.price(amount));
  const sum = (label: string, amount: number, looks = '') =>
    `<tr><td style="padding-top: 6px; ${looks}">${label}</td><td style="padding-top: 6px; ${AMOUNT}; ${looks}">${price(amount)}</td></tr>`;
  const rows = invoice.lines.map(
    ({ description, amount }) =>
      `<tr><td style="${LINE}; padding-top: 8px; padding-bottom: 8px">${linesOf(description)}</td><td style="${LINE}; padding-top: 8px; padding-bottom: 8px; ${AMOUNT}">${price(amount)}</td></tr>`,
  );
  const logo = invoice.logo ? `<img src="${escapeText(invoice.logo)}" alt="" width="96"><br>` : '';
  return [
    `${logo}<h2>Tax Invoice</h2>`,
    `<table style="${TABLE}"><tbody><tr>`,
    block(
      'From',
      `<b>${escapeText(invoice.from)}</b>`,
      ...[invoice.addressText, invoice.phone, invoice.email, invoice.registration].map(escapeText),
    ),
    block(
      'Bill to',
      `<b>${escapeText(invoice.billTo)}</b>`,
      ...[invoice.clientAddress, invoice.clientEmail].map(escapeText),
    ),
    `</tr></tbody></table><table style="${TABLE}"><tbody><tr>`,
    block('Invoice #', escapeText(invoice.number)),
    block('Invoice date', invoice.date),
    block('Due date', invoice.dueDate),
    '</tr></tbody></table>',
    invoice.reference && `<p>${escapeText(invoice.reference)}</p>`,
    `<table style="${TABLE}"><tbody>${rows.join('')}</tbody></table>`,
    `<table style="${TABLE}; ${LINE}"><tbody>`,
    invoice.taxText && sum(escapeText(invoice.taxText), invoice.tax, QUIET),
    sum('Total', invoice.total),
    sum('Less amount paid', invoice.paid),
    sum('Amount due', invoice.due, 'font-weight: 700; font-size: 17px'),
    '</tbody></table>',
    invoice.message && `<p>${linesOf(invoice.message)}</p>`,
    invoice.paymentDetails && `<h3>Payment info</h3>${invoice.paymentDetails}`,
  ]
    .filter(Boolean)
    .join('');
}

export function invoicePdf(context: Context, invoice: InvoiceDocument): Promise<FileToSend> {
  const price = (amount: number) => context.price(amount);
  const parts: PdfPart[] = [
    {
      sender: invoice.from,
      lines: [invoice.addressText, invoice.phone, invoice.email, invoice.registration].filter(Boolean),
      logo: context.service.files.at(invoice.logo),
    },
    { title: 'Tax Invoice', value: price(invoice.due) },
    {
      facts: [
        ['Invoice number', invoice.number],
        ['Invoice date', invoice.date],
        ['Due date', invoice.dueDate],
        ['Bill to', [invoice.billTo, invoice.clientAddress].filter(Boolean).join('\n')],
        ['Reference', invoice.reference],
      ],
    },
    {
      columns: [
        { title: 'Description', share: 4 },
        { title: 'Amount', isNumber: true },
      ],
      rows: invoice.lines.map(({ description, amount }) => [description, price(amount)]),
    },
    {
      totals: [
        ...(invoice.taxText ? [[invoice.taxText, price(invoice.tax)] as const] : []),
        ['Total', price(invoice.total)],
        ['Less amount paid', price(invoice.paid)],
        ['Amount due', price(invoice.due)],
      ],
    },
  ];
  if (invoice.message) parts.push({ text: invoice.message });
  if (invoice.paymentDetails) parts.push({ heading: 'Payment info' }, { markup: invoice.paymentDetails });
  return pdfFile(`Invoice ${invoice.number}`, parts);
}

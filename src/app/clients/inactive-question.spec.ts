/*
 * Checks what the question before making a client inactive says will continue, and which family
 * members it names. The three services are replaced by stubs that give the same data for whichever
 * client is asked for. The cases are a master account, the same account with unreadable recurring
 * payments, and a member of the family.
 */
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { ClientReportService } from '@app/finances/client-report.service';
import { RecurringPaymentService } from '@app/finances/recurring/recurring-payment.service';
import { inactiveQuestion } from './inactive-question';

/**
 * Every client gets this report. The master account's bookings are added to those of Una, who
 * follows it, which gives 2 + 2 = 4, while Una alone has 2. The packages belong to different
 * clients, to show that a member's list keeps only their own.
 */
const REPORT = {
  upcoming_events_count: 2,
  memberships: [{ client_id: '1', client_membership_name: 'Gold' }],
  packages: [
    { client_id: '1', package_name: '10 sessions' },
    { client_id: '2', package_name: 'Swimming' },
  ],
  next_payment_amount: '$20.00',
  next_payment_date: '12 Mar, 2026',
};

/**
 * For the active client 1, Una has the same status and follows. Tom's status differs, so he is
 * named separately, and Ed is left out as he is already inactive.
 */
const FAMILY = [
  { id: '1', first: 'Ida', status: 'active' },
  { id: '2', first: 'Una', status: 'active', parent_family_account_id: '1' },
  { id: '3', first: 'Tom', status: 'lead', parent_family_account_id: '1' },
  { id: '4', first: 'Ed', status: 'inactive', parent_family_account_id: '1' },
].map((client) => new ClientModel(client));

/**
 * Only the first two are expected in the list. "Ended" has no `edit` status, and "Gold" is linked
 * to a membership, which is listed anyway. The ampersand in the second name must come out escaped
 * once, not twice.
 */
const RECURRING = [
  { name: '<span>Coaching</span>', amount: '$147.50', status: 'edit' },
  { name: '<span>Tom &amp; Jerry</span>', amount: '$5.00', status: 'edit' },
  { name: '<span>Ended</span>', amount: '$9.00', status: '' },
  { name: '<span>Gold<br>linked to membership</span>', amount: '$20.00', status: 'edit' },
];

describe('inactiveQuestion', () => {
  it.each([
    [
      'a master account',
      { id: '1' },
      { message: 'payments', result: { payments: RECURRING } },
      [
        '4 upcoming bookings',
        'the membership Gold',
        'the package 10 sessions',
        'the package Swimming',
        'the payment Coaching ($147.50)',
        'the payment Tom &amp; Jerry ($5.00)',
      ],
    ],
    [
      'a client whose recurring payments are hidden',
      { id: '1' },
      { error: 'Not allowed' },
      [
        '4 upcoming bookings',
        'the membership Gold',
        'the package 10 sessions',
        'the package Swimming',
        'the $20.00 payment on 12 Mar, 2026',
      ],
    ],
    [
      'a member of a family',
      { id: '2', parent_family_account_id: '1' },
      { message: 'payments', result: { payments: RECURRING } },
      ['2 upcoming bookings', 'the package Swimming'],
    ],
  ])('lists what continues for %s', async (_, client, recurring, list) => {
    TestBed.configureTestingModule({
      providers: [
        { provide: ClientService, useValue: { getAll: () => Promise.resolve(FAMILY) } },
        { provide: ClientReportService, useValue: { read: () => Promise.resolve(REPORT) } },
        { provide: RecurringPaymentService, useValue: { getRecurringPayments: () => of(recurring) } },
      ],
    });
    // `inactiveQuestion` calls `inject`, so it must run in an injection context. The function that
    // it returns can be called outside one.
    const ask = TestBed.runInInjectionContext(inactiveQuestion);
    const { message = '' } = await ask(new ClientModel({ status: 'active', ...client }));
    expect(message).toContain(`until you cancel them:<ul><li>${list.join('</li><li>')}</li></ul>`);
    // For the member, this and the next line check that the sentence is absent.
    expect(message.includes('<b>Una</b> will become inactive too.')).toBe(client.id === '1');
    expect(message.includes("able to open <b>Tom</b>'s account")).toBe(client.id === '1');
  });
});

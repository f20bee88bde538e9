/*
 * Checks how `MergeService` combines the user's edit with a record that changes between reads.
 * `setUp` scripts the other side: each read takes the next record and each question the next
 * answer, so a case lists them in the order in which the attempts use them. Only the dialog, the
 * toasts and the functions that read and send are replaced.
 */
import { TestBed } from '@angular/core/testing';
import { type Observable, of } from 'rxjs';
import { AlertService, type Answer } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import { MergeService, requireFound } from './merge.service';
import type { Reply } from './reply';

describe('MergeService', () => {
  const opened = { notes: '', email: '', payment_category_id: '1' };
  const typed = { notes: 'Mine', email: '', payment_category_id: '1' };
  const toast = { danger: vi.fn(), info: vi.fn() };

  function setUp(answers: Answer[], ...records: (typeof opened | undefined)[]) {
    // `toast` is shared by the tests, so calls from an earlier one would add to the count in the
    // last.
    vi.clearAllMocks();
    const ask = vi.fn<(question: { readonly message: string }) => Promise<Answer | undefined>>(() =>
      Promise.resolve(answers.shift()),
    );
    TestBed.configureTestingModule({
      providers: [
        { provide: AlertService, useValue: { ask } },
        { provide: ToastService, useValue: toast },
      ],
    });
    const send = vi.fn<(record: typeof opened) => Observable<Reply>>(() =>
      of({ message: 'x', result: { x: { success: 1 } } }),
    );
    // Looking up the record inside `then` turns the error that `requireFound` throws into a
    // rejection.
    const read = () => Promise.resolve().then(() => requireFound(records.shift(), 'client'));
    const write = { refused: 'Unable to save', ignoresServiceText: true };
    const save = () => TestBed.inject(MergeService).save({ ...write, opened, typed, read, send });
    return { ask, save, sent: () => send.mock.calls.map(([record]) => record) };
  }

  const theirs = { notes: 'Theirs', email: 'a@b.co', payment_category_id: '2' };
  const again = { ...theirs, notes: 'Theirs again' };
  // A conflict that is settled takes two reads: the first finds both changes of `notes` and sends
  // nothing, and the second is compared with the version that the user was asked about. In the
  // last case the second read brings "Theirs again" instead of "Theirs", so another question and a
  // third read follow.
  it.each<[string, Answer[], (typeof opened)[], notes: string | null]>([
    ['nothing if the other person has changed different fields', [], [{ ...theirs, notes: '' }], 'Mine'],
    ['whose change to keep: mine', ['yes'], [theirs, theirs], 'Mine'],
    ['whose change to keep: theirs', ['no'], [theirs, theirs], 'Theirs'],
    ['whose change to keep, and saves nothing if the question is closed', ['closed'], [theirs], null],
    [
      'again if the other person has changed the field once more',
      ['yes', 'yes'],
      [theirs, again, again],
      'Mine',
    ],
  ])('asks %s', async (_, answers, records, notes) => {
    // Counted before saving, as the mock removes each answer that it gives.
    const count = answers.length;
    const { ask, save, sent } = setUp(answers, ...records);
    const stored = notes === null ? null : { ...theirs, notes };
    expect((await save())?.record ?? null).toEqual(stored);
    expect(sent()).toEqual(stored ? [stored] : []);
    expect(ask).toHaveBeenCalledTimes(count);
    for (const [{ message }] of ask.mock.calls) expect(message).toContain('<b>Notes</b>');
  });

  it('says that a record no longer exists, even if refusals have a fixed text', async () => {
    const { save, sent } = setUp([], undefined);
    expect(await save()).toBeNull();
    expect(sent()).toEqual([]);
    expect(toast.danger).toHaveBeenCalledExactlyOnceWith('This client no longer exists');
  });
});

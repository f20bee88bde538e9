/*
 * Follows a write through `WriteService`, from the question to the user, through the request, to
 * the toast. Tests control both waiting points: `answer` settles the latest question, and
 * `replies` delivers the response. A subject that has completed or failed can't respond again, so
 * tests assign a new one before the next request. Local storage is cleared before each test but
 * not by `open`, so a test can call `open` again to imitate a restart.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { AlertService, type Answer } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import { StateService } from '@core/state/state.service';
import { EMPTY_REPLY, type Reply } from './reply';
import { type Write, WriteService } from './write.service';

const DONE: Reply = { message: 'x', result: { x: { success: 1 } } };
/**
 * A timer fires after the pending promise callbacks, so awaiting this lets the service move on to
 * its next step.
 */
const turn = () => new Promise((resolve) => setTimeout(resolve));

describe('WriteService', () => {
  const toast = { danger: vi.fn(), info: vi.fn() };
  let answer: (answer: Answer) => void;
  // Each question replaces `answer`, so an earlier question can no longer be settled.
  const alert = { ask: vi.fn(() => new Promise<Answer>((resolve) => (answer = resolve))) };
  let replies: Subject<Reply>;
  // Looks up `replies` at the time of the call, so a subject assigned later serves the next
  // request.
  const send = vi.fn<Write['send']>(() => replies);
  let write: (more?: Partial<Write>) => Promise<unknown>;
  let state: StateService;

  /** Restarts the app. */
  const open = () => {
    replies = new Subject();
    TestBed.resetTestingModule().configureTestingModule({
      providers: [
        { provide: ToastService, useValue: toast },
        { provide: AlertService, useValue: alert },
      ],
    });
    const writes = TestBed.inject(WriteService);
    state = TestBed.inject(StateService);
    write = (more) => writes.runWrite({ send, ok: 'Saved', ...more });
  };

  beforeEach(() => {
    // Clears the recorded calls but keeps the implementations given above.
    vi.clearAllMocks();
    localStorage.clear();
    open();
  });

  const reply = (content: Reply) => {
    replies.next(content);
    replies.complete();
  };

  it('runs one write at a time, from the question to the response', async () => {
    const ask = { message: 'Sure?' };
    const first = write({ ask });
    // The first write is still waiting for its answer, so this one resolves to null without
    // asking.
    expect(await write({ ask })).toBeNull();
    expect(alert.ask).toHaveBeenCalledOnce();
    answer('yes');
    await turn();
    // Now the first write is waiting for its response, which blocks others just the same.
    expect(await write()).toBeNull();
    expect(state.globalState.isLoadingScreen()).toBe(true);
    reply(DONE);
    expect(await first).toEqual({ success: 1 });
    expect(send).toHaveBeenCalledOnce();
    expect(toast.info).toHaveBeenCalledExactlyOnceWith('Saved');
    expect(state.globalState.isLoadingScreen()).toBe(false);

    void write();
    // Nothing is awaited in between: a write without a question sends its request synchronously.
    expect(send).toHaveBeenCalledTimes(2);
  });

  it("says who was notified, or who couldn't be", async () => {
    const notifiedText = 'Everybody was notified.';
    for (const [success, text] of [
      [{ success: 1 }, notifiedText],
      [{ success: 1, not_told: 'No email address: Ada' }, 'No email address: Ada'],
    ] as const) {
      const cancelled = write({ notifiedText });
      reply({ message: 'x', result: { x: success } });
      await cancelled;
      expect(toast.info).toHaveBeenLastCalledWith(`Saved<br/>${text}`);
      replies = new Subject();
    }
  });

  it.each<Answer>(['no', 'closed'])('sends nothing if the answer is "%s"', async (given) => {
    const asked = write({ ask: { message: 'Sure?' } });
    answer(given);
    expect(await asked).toBeNull();
    expect(send).not.toHaveBeenCalled();
  });

  it.each<[Answer, fields: object | null]>([
    ['yes', { again: 1 }],
    ['no', { again: 0 }],
    ['closed', null],
  ])('sends the answer to a question from the service: %s', async (given, fields) => {
    const question = { message: 'Bill again?', yesFields: { again: 1 }, noFields: { again: 0 } };
    const billed = write({ questionIn: ({ is_billed }) => (is_billed ? question : null) });
    reply({ message: 'x', result: { x: { error: 'Billed already', is_billed: 1 } } });
    // Lets the service read the refusal and ask its question, which sets `answer`.
    await turn();
    // Must be in place before the answer, as "yes" and "no" both send a second request.
    replies = new Subject();
    answer(given);
    await turn();
    reply(DONE);
    expect(await billed).toEqual(fields && { success: 1 });
    // The first request has no extra fields. The second carries those of the chosen answer, so
    // "no" still sends `again: 0`, and only closing the question sends nothing more.
    expect(send.mock.calls).toEqual([[{}], ...(fields ? [[fields]] : [])]);
    expect(toast.danger).not.toHaveBeenCalled();
  });

  it('asks before adding something again that may already have been saved', async () => {
    const adds = 'payment from <i>Ana</i>';
    const lost = write({ adds });
    // The response is lost, so nobody can tell whether the payment was saved.
    replies.error(new Error('offline'));
    await lost;
    replies = new Subject();
    // Only the same text in `adds` raises the question, so a payment from someone else goes
    // straight through.
    void write({ adds: 'payment from Ben' });
    reply(DONE);
    await turn();
    expect(alert.ask).not.toHaveBeenCalled();

    const refrained = write({ adds });
    // Markup in `adds` has to appear escaped in the header.
    const header = 'Save the payment from &lt;i&gt;Ana&lt;/i&gt; again?';
    expect(alert.ask).toHaveBeenCalledWith(expect.objectContaining({ header }));
    answer('no');
    await refrained;
    // Counts the lost write and the one for Ben; the declined one sent nothing.
    expect(send).toHaveBeenCalledTimes(2);
    replies = new Subject();
    // Declining settles nothing, so the same question comes up again.
    const again = write({ adds });
    answer('yes');
    await turn();
    reply(DONE);
    await again;
    expect(alert.ask).toHaveBeenCalledTimes(2);

    replies = new Subject();
    // The confirmed write succeeded, which removes the doubt: this one is sent unasked, as the
    // fourth request.
    void write({ adds });
    expect(send).toHaveBeenCalledTimes(4);

    // The fourth request is still unanswered when the app restarts, so the next attempt has to ask
    // and the count stays at four.
    open();
    void write({ adds });
    expect(alert.ask).toHaveBeenCalledTimes(3);
    expect(send).toHaveBeenCalledTimes(4);
  });

  // What matters is whether the first request may have been carried out. A missing response or a
  // server error leaves that open, while a refusal for lack of a session rules it out.
  it.each<[string, end: () => void, isAsked: boolean]>([
    [
      'asks before sending something again if the session ended before the response',
      () => replies.complete(),
      true,
    ],
    [
      'asks before sending something again after a server error',
      () => replies.error(new HttpErrorResponse({ status: 500 })),
      true,
    ],
    [
      'sends something again without asking if it was refused as the session had ended',
      () => reply(EMPTY_REPLY),
      false,
    ],
    [
      'sends something again without asking if it was refused with status 401',
      () => replies.error(new HttpErrorResponse({ status: 401 })),
      false,
    ],
  ])('%s', async (_, end, isAsked) => {
    const first = write({ sends: 'message' });
    end();
    await first;
    replies = new Subject();
    void write({ sends: 'message' });
    expect(alert.ask).toHaveBeenCalledTimes(Number(isAsked));
    if (isAsked)
      expect(alert.ask).toHaveBeenCalledWith(expect.objectContaining({ header: 'Send the message again?' }));
  });

  it('saves something again without asking if the device was offline', async () => {
    // Comes before the write, so that the app already counts as offline when the request fails.
    dispatchEvent(new Event('offline'));
    const first = write({ adds: 'payment' });
    replies.error(new HttpErrorResponse({ status: 0 }));
    await first;
    dispatchEvent(new Event('online'));
    replies = new Subject();
    void write({ adds: 'payment' });
    expect(alert.ask).not.toHaveBeenCalled();
    expect(send).toHaveBeenCalledTimes(2);
  });

  it('reloads lists after a lost response, as after a refusal', async () => {
    const { latestRefusalTime } = state.globalState;
    const lost = write();
    replies.error(new Error('offline'));
    await lost;
    expect(latestRefusalTime()).toBeGreaterThan(0);
  });

  it("isn't blocked by a write of an earlier session or a background write", async () => {
    // Gets no response, so it would block the next write if the new session didn't release it.
    void write();
    state.initialState();
    void write({ loader: 'none' });
    expect(state.globalState.isLoadingScreen()).toBe(false);
    // The background write is still open here, yet this third request goes out.
    void write();
    expect(send).toHaveBeenCalledTimes(3);
  });
});

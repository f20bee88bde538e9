import { newPayMethod } from '../entry/pay-method';
import { EzidebitService, toProvider } from './ezidebit.service';

const card = { name: 'Ann Lee', number: '4242', expiryMonth: '03', expiryYear: '2030' };
const account = {
  bsb1: '12',
  bsb2: '3456',
  accountNo: '99',
  accountNo1: '7654321',
  accountNo2: '00',
  accountName: 'Ann',
};
const byCard = { ...newPayMethod('bsb'), card, account };
const byBank = (layout: 'bsb' | 'newZealand') => ({ ...newPayMethod(layout, 'directdebit'), card, account });

interface Options {
  readonly submitButton: string;
  readonly submitCallback: () => void;
  readonly submitError: (message: string) => void;
}

describe('the data sent to Ezidebit', () => {
  it.each([
    [
      'a card',
      byCard,
      { nameOnCard: 'Ann Lee', cardNumber: '4242', cardExpiryMonth: '3', cardExpiryYear: '2030' },
    ],
    ['an account', byBank('bsb'), { accountName: 'Ann', accountBSB: '123456', accountNumber: '99' }],
    [
      'a New Zealand account',
      byBank('newZealand'),
      { accountName: 'Ann', accountBSB: '123456', accountNumber: '765432100' },
    ],
  ])('contains %s', (_, method, given) => expect(toProvider(method)).toEqual(given));
});

describe('EzidebitService', () => {
  /** The options passed to the script at each attempt, and the values it found in the page. */
  const attempts: Options[] = [];
  const submitted: Readonly<Record<string, string>>[] = [];
  const valuesOf = (options: Options) =>
    Object.fromEntries(
      Object.entries(options)
        .filter(([, id]) => typeof id === 'string' && document.getElementById(id))
        .map(([name, id]) => [name, (document.getElementById(id) as HTMLInputElement).value]),
    );
  const init = vi.fn((_key: string, options: object) => {
    const scriptOptions = options as Options;
    attempts.push(scriptOptions);
    document
      .getElementById(scriptOptions.submitButton)
      ?.addEventListener('click', () => submitted.push(valuesOf(scriptOptions)));
  });
  const submit = (method = byCard) =>
    new EzidebitService().submit(
      { publicKey: 'key', endPoint: 'https://example.com', debitFees: [], creditCardFees: [] },
      'KV9',
      method,
    );
  const begin = async (method = byCard) => {
    const state = { outcome: 'waiting' };
    const attempt = submit(method).then(
      () => (state.outcome = 'taken'),
      (error: Error) => (state.outcome = `refused: ${error.message}`),
    );
    await vi.advanceTimersByTimeAsync(0);
    return { state, attempt, ...(attempts.at(-1) as Options) };
  };

  beforeEach(() => {
    vi.useFakeTimers();
    attempts.length = submitted.length = 0;
    window.eziDebit = { init };
  });
  afterEach(() => {
    vi.useRealTimers();
    delete window.eziDebit;
  });

  it('lets the script read the details from the page, then removes them', async () => {
    const { attempt, submitCallback, submitButton } = await begin();
    expect(init).toHaveBeenCalledWith('key', expect.anything(), 'https://example.com');
    expect(submitButton).toBe('ezi-submitEzidebitTmp');
    expect(submitted).toEqual([expect.objectContaining({ ...toProvider(byCard), customerRef: 'KV9' })]);
    submitCallback();
    expect(await attempt).toBe('taken');
    expect(document.querySelector('form, input')).toBeNull();
  });

  it('takes only the first reply to the latest attempt', async () => {
    const first = await begin();
    first.submitError('You have not supplied bank account details');
    await vi.advanceTimersByTimeAsync(0);
    expect(first.state.outcome).toBe('waiting');
    first.submitError('Declined');
    expect(await first.attempt).toBe('refused: Declined');

    const second = await begin(byBank('bsb'));
    first.submitCallback();
    await vi.advanceTimersByTimeAsync(0);
    expect([first.state.outcome, second.state.outcome]).toEqual(['refused: Declined', 'waiting']);
    second.submitCallback();
    second.submitError('Declined');
    expect(await second.attempt).toBe('taken');
  });

  it('gives up if there is no reply or if the script fails', async () => {
    const { attempt } = await begin();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(await attempt).toBe('refused: ');
    init.mockImplementationOnce(() => {
      throw new Error('no key');
    });
    await expect(submit()).rejects.toThrow('');
    expect(submitted).toHaveLength(1);
  });
});

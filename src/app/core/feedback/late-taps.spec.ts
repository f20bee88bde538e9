/*
 * Simulates taps at chosen times and checks which clicks the document listeners, registered by
 * this import, let through. Each test taps at 0 ms and changes the screen at 700 ms, in that
 * order, as the change stores the tap before it. The module's state carries over between tests,
 * and this start sets it anew.
 */
import './late-taps';

interface Tap {
  readonly time: number;
  readonly x?: number;
  readonly pointerType?: string;
  /** The browser's count of clicks in a row. */
  readonly detail?: number;
}

describe('A page that opens 700 ms after a tap', () => {
  const element = document.createElement('button');
  const clock = vi.spyOn(performance, 'now');

  /** Returns whether the tap counts. */
  function tap({ time, x = 180, pointerType = 'touch', detail = 1 }: Tap): boolean {
    const about = { clientX: x, clientY: 500, bubbles: true, cancelable: true, detail };
    const [down, click] = [
      new PointerEvent('pointerdown', { ...about, pointerType }),
      new MouseEvent('click', about),
    ];
    // `timeStamp` is read-only, so an own property hides it.
    for (const event of [down, click]) Object.defineProperty(event, 'timeStamp', { value: time });
    element.dispatchEvent(down);
    // False if a listener has called `preventDefault`.
    return element.dispatchEvent(click);
  }
  function change(type: string, time: number): void {
    clock.mockReturnValue(time);
    // This event doesn't bubble, but listeners on the document still get it while capturing.
    element.dispatchEvent(new Event(type));
  }
  function open(pointerType?: string): void {
    tap({ time: 0, pointerType });
    change('ionViewWillEnter', 700);
  }

  beforeAll(() => document.body.append(element));
  afterAll(() => {
    clock.mockRestore();
    element.remove();
  });

  // The limit is 700 + 500 = 1200 ms, and 190 is only 10 pixels from 180, but 260 is 80 away.
  it.each<[string, Tap, boolean]>([
    ['ignores another tap in the same place', { time: 1150, x: 190 }, false],
    ['takes a tap elsewhere', { time: 850, x: 260 }, true],
    ['takes a tap in the same place once the page has been noticed', { time: 1300 }, true],
  ])('%s', (_, second, counts) => {
    open();
    expect(tap(second)).toBe(counts);
  });

  it('ignores the second tap for longer if the phone is slow', () => {
    open();
    // Moves the limit from 1200 to 1400 + 100 = 1500 ms.
    change('ionViewDidEnter', 1400);
    expect([1450, 1550].map((time) => tap({ time }))).toEqual([false, true]);
  });

  it('ignores the second tap for longer if a question opens', () => {
    tap({ time: 0 });
    // The limit is 700 + 1000 = 1700 ms here.
    change('ionAlertWillPresent', 700);
    expect([1500, 1750].map((time) => tap({ time }))).toEqual([false, true]);
  });

  it('takes all further taps after a first one on the page, however quick', () => {
    open();
    expect([800, 900, 1000].map((time) => tap({ time, x: 260 }))).toEqual([true, true, true]);
    // The tap at 800 ms has reset the limit to 0, so this event doesn't extend it.
    change('ionViewDidEnter', 1050);
    expect(tap({ time: 1100, x: 260 })).toBe(true);
  });

  it('ignores a double click of a mouse, but no single one', () => {
    open('mouse');
    // The double click goes first, as a click that counts ends the waiting.
    expect([2, 1].map((detail) => tap({ time: 850, pointerType: 'mouse', detail }))).toEqual([false, true]);
  });
});

import { absorbTapAfter, absorbTapsBefore } from './late-taps';

/** Taps with a finger after this many milliseconds. Returns whether the tap counts. */
function tap(element: HTMLElement, time: number, clientX = 180): boolean {
  const at = (event: MouseEvent) => Object.defineProperty(event, 'timeStamp', { value: time });
  const about = { clientX, clientY: 500, bubbles: true, cancelable: true, detail: 1 };
  element.dispatchEvent(at(new PointerEvent('pointerdown', { ...about, pointerType: 'touch' })));
  return element.dispatchEvent(at(new MouseEvent('click', about)));
}

describe.each<[string, (element: HTMLElement) => void]>([
  ['a dialog', absorbTapsBefore],
  ['a page', () => absorbTapAfter(Promise.resolve())],
])('%s that opens 700 ms after a tap', (_, open) => {
  it.each([
    ['ignores another tap in the same place', 850, 190, false],
    ['takes a tap elsewhere', 850, 260, true],
    ['takes a tap in the same place once it can be read', 1300, 190, true],
  ])('%s', async (_title, time, x, counts) => {
    const clock = vi.spyOn(performance, 'now').mockReturnValue(700);
    const element = document.body.appendChild(document.createElement('button'));
    tap(element, 0);
    open(element);
    await Promise.resolve();
    expect(tap(element, time, x)).toBe(counts);
    clock.mockRestore();
    element.remove();
  });
});

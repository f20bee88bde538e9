/** The longest time between two taps that are meant as one, and how far apart they land. */
const DOUBLE_TAP = { time: 500, distance: 24 };
/** How long a tap may still be meant for what was there before the overlay. */
const FIRST_MOMENT = 1000;

type Touch = Pick<PointerEvent, 'clientX' | 'clientY' | 'timeStamp'>;
let touches: readonly Touch[] = [];
const remember = (down: PointerEvent) => {
  if (down.pointerType === 'touch') touches = [...touches.slice(-2), down];
};
document.addEventListener('pointerdown', remember, true);

/** Browsers count the clicks of a mouse, but not all of them the taps of a finger. */
function isSecondTap({ detail, timeStamp }: MouseEvent): boolean {
  // A busy phone hears of the second touch before it gives out the click of the first one.
  const [touchBefore, lastTouch] = touches.filter((touch) => touch.timeStamp <= timeStamp).slice(-2);
  if (detail > 1 || !touchBefore || !lastTouch) return detail > 1;
  const [x, y] = [lastTouch.clientX - touchBefore.clientX, lastTouch.clientY - touchBefore.clientY];
  // Keys and the app itself click too, long after any touch.
  const isSoon = timeStamp - touchBefore.timeStamp < DOUBLE_TAP.time;
  return isSoon && Math.hypot(x, y) < DOUBLE_TAP.distance;
}

const isBeside = (event: Event) => {
  const [hit] = event.composedPath();
  return hit instanceof Element && hit.matches('ion-backdrop');
};

function absorb(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Who taps twice, as nothing seems to happen, hits what has opened meanwhile: a menu, or the room beside a question. */
export function absorbTapsBefore(overlay: HTMLElement): void {
  const listen = (event: MouseEvent): void => {
    if (isBeside(event) || isSecondTap(event)) absorb(event);
    // Whoever uses the overlay has seen it.
    else overlay.removeEventListener('click', listen, true);
  };
  overlay.addEventListener('click', listen, true);
  const end = () => setTimeout(() => overlay.removeEventListener('click', listen, true), FIRST_MOMENT);
  overlay.addEventListener('didPresent', end, { once: true });
}

/** The second tap on what closes an overlay, or leads to another page, would land on what is there then. */
export function absorbTapAfter(closing: Promise<unknown>): void {
  const listen = (event: MouseEvent): void => {
    if (isSecondTap(event)) absorb(event);
  };
  void closing.then(() => {
    for (const type of ['mousedown', 'click'] as const) {
      document.addEventListener(type, listen, true);
      setTimeout(() => document.removeEventListener(type, listen, true), DOUBLE_TAP.time);
    }
  });
}

/** The longest time and distance between two taps that count as a double tap. */
const DOUBLE_TAP = { time: 500, distance: 24 };
/** For this long after an overlay opens, a tap may still be meant for what was there before. */
const FIRST_MOMENT = 1000;

type Touch = Pick<PointerEvent, 'clientX' | 'clientY' | 'timeStamp'>;
let touches: readonly Touch[] = [];
const remember = (down: PointerEvent) => {
  if (down.pointerType === 'touch') touches = [...touches.slice(-2), down];
};
document.addEventListener('pointerdown', remember, true);

/**
 * Browsers count the clicks of a mouse, but not always the taps of a finger. If the first tap opened something, the time
 * counts from then, as that can take a while on a slow connection.
 */
function isSecondTap({ detail, timeStamp, clientX, clientY }: MouseEvent, opened: number): boolean {
  // On a busy phone, the second touch can arrive before the click of the first one.
  const first = touches.filter((touch) => touch.timeStamp <= timeStamp).at(-2);
  // Clicks by keyboard or by the app itself have a count of 0.
  if (detail !== 1 || !first) return detail > 1;
  const isSoon = timeStamp - Math.max(first.timeStamp, opened) < DOUBLE_TAP.time;
  return isSoon && Math.hypot(clientX - first.clientX, clientY - first.clientY) < DOUBLE_TAP.distance;
}

const isOutside = (event: Event) => {
  const [hit] = event.composedPath();
  return hit instanceof Element && hit.matches('ion-backdrop');
};

function absorb(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * If users tap twice because nothing seems to happen, the second tap could hit the overlay that has just
 * opened, or close it by hitting the area around it. This ignores such taps.
 */
export function absorbTapsBefore(overlay: HTMLElement): void {
  const opened = performance.now();
  const listen = (event: MouseEvent): void => {
    if (isOutside(event) || isSecondTap(event, opened)) absorb(event);
    // The user has seen the overlay, so stop ignoring taps.
    else overlay.removeEventListener('click', listen, true);
  };
  overlay.addEventListener('click', listen, true);
  const end = () => setTimeout(() => overlay.removeEventListener('click', listen, true), FIRST_MOMENT);
  overlay.addEventListener('didPresent', end, { once: true });
}

/** Ignores the second tap of a double tap that closes an overlay, as it would hit whatever is there then. */
export function absorbTapAfter(closing: Promise<unknown>): void {
  void closing.then(() => {
    const closed = performance.now();
    const listen = (event: MouseEvent): void => {
      if (isSecondTap(event, closed)) absorb(event);
    };
    for (const type of ['mousedown', 'click'] as const) {
      document.addEventListener(type, listen, true);
      setTimeout(() => document.removeEventListener(type, listen, true), DOUBLE_TAP.time);
    }
  });
}

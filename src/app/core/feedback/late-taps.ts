/**
 * How long users need to notice that something is opening, and that it has opened, in milliseconds. A question takes
 * longer, as its "Yes" is often where the "Yes" of an earlier question was.
 */
const TIME_TO_NOTICE = { opening: 500, question: 1000, open: 100 };
/** Taps closer to each other than this, in pixels, are in the same place. */
const SAME_PLACE = 24;
/** For this long after an overlay opens, a tap outside may still be meant for what was there before. */
const FIRST_MOMENT = 1000;

type Place = Pick<PointerEvent, 'clientX' | 'clientY'>;
let latestTap: Place | undefined;
/** The latest tap before the screen changed. */
let earlierTap: Place | undefined;
/** Another tap in the same place is ignored until this time. */
let ignoredUntil = 0;

/**
 * Call this when another page or overlay appears. If users tap twice because nothing seems to happen, the second tap would
 * hit what has just appeared there, on a slow connection even long after the first one. This ignores it.
 */
export function ignoreSecondTap(): void {
  ignoreTapsFor(TIME_TO_NOTICE.opening);
}

function ignoreTapsFor(time: number): void {
  earlierTap = latestTap;
  ignoredUntil = performance.now() + time;
}

/** Slow phones need a while to open something. */
function waitUntilNoticed(): void {
  if (ignoredUntil) ignoredUntil = Math.max(ignoredUntil, performance.now() + TIME_TO_NOTICE.open);
}

function isSecondTap({ detail, timeStamp, clientX, clientY }: MouseEvent): boolean {
  // Clicks by keyboard or by the app itself have a count of 0.
  if (timeStamp > ignoredUntil || !detail) return false;
  // Browsers count the clicks of a mouse, but not always the taps of a finger.
  if (!earlierTap) return detail > 1;
  return Math.hypot(clientX - earlierTap.clientX, clientY - earlierTap.clientY) < SAME_PLACE;
}

const isOutside = (event: Event) => {
  const [hit] = event.composedPath();
  return hit instanceof Element && hit.matches('ion-backdrop');
};

function absorb(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Ignores taps that would close an overlay that has just opened by hitting the area around it. */
export function absorbTapsOutside(overlay: HTMLElement): void {
  const stop = () => overlay.removeEventListener('click', absorbOutside, true);
  const absorbOutside = (event: MouseEvent): void => {
    if (isOutside(event)) absorb(event);
    // The user has seen the overlay.
    else stop();
  };
  overlay.addEventListener('click', absorbOutside, true);
  overlay.addEventListener('didPresent', () => setTimeout(stop, FIRST_MOMENT), { once: true });
}

function listen<E extends Event>(types: readonly string[], listener: (event: E) => void): void {
  for (const type of types) document.addEventListener(type, listener as (event: Event) => void, true);
}

listen<PointerEvent>(['pointerdown'], ({ pointerType, clientX, clientY }) => {
  latestTap = pointerType === 'touch' ? { clientX, clientY } : undefined;
});
listen<MouseEvent>(['mousedown', 'click'], (event) => {
  if (isSecondTap(event)) absorb(event);
  // The user has seen what has changed, so all further taps are meant for it, however quick they are.
  else if (event.type === 'click') ignoredUntil = 0;
});
const CHANGES = [
  'ionViewWillEnter',
  'ionModalWillPresent',
  'ionModalWillDismiss',
  'ionAlertWillPresent',
  'ionAlertWillDismiss',
];
listen(CHANGES, ({ type }) =>
  ignoreTapsFor(TIME_TO_NOTICE[type === 'ionAlertWillPresent' ? 'question' : 'opening']),
);
listen(
  CHANGES.map((change) => change.replace('Will', 'Did')),
  waitUntilNoticed,
);

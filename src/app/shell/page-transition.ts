/*
 * Builds one root animation whose children, the entering and the leaving page, share its duration
 * and curve and so move together.
 */
import type { Animation } from '@ionic/angular';
import { createAnimation } from '@ionic/core/components';

interface Transition {
  readonly enteringEl: HTMLElement;
  readonly leavingEl?: HTMLElement;
  readonly direction?: 'forward' | 'back';
}

const DURATION = 380;
const CURVE = 'cubic-bezier(0.32,0.72,0,1)';
const OFF_SCREEN = 'translateX(100%)';
const BEHIND = 'translateX(-30%)';

/** Pages slide in over the previous one, including the header, and slide out on the way back. */
export function pageTransition(_: HTMLElement, { enteringEl, leavingEl, direction }: Transition): Animation {
  // A missing direction counts as forward: the new page moves from 100% to 0 while the old one
  // moves from 0 to -30%. Going back mirrors this.
  const isBack = direction === 'back';
  const root = createAnimation()
    .duration(DURATION)
    .easing(CURVE)
    .addElement(enteringEl)
    .beforeRemoveClass('ion-page-invisible');
  // A transform left on the page would become the reference for fixed elements inside it, so it is
  // cleared at the end.
  const entering = createAnimation()
    .addElement(enteringEl)
    .fromTo('transform', isBack ? BEHIND : OFF_SCREEN, 'translateX(0)')
    .afterClearStyles(['transform']);
  root.addAnimation(entering);
  if (leavingEl) {
    root.addAnimation(
      createAnimation()
        .addElement(leavingEl)
        .fromTo('transform', 'translateX(0)', isBack ? OFF_SCREEN : BEHIND)
        .afterClearStyles(['transform']),
    );
  }
  return root;
}

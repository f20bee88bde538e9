import { Directive, ElementRef, HostListener, inject, input } from '@angular/core';
import { showMarkup } from '@core/records/show-markup';

/** In milliseconds. */
const SHOWN_FOR = 3000;
const LONG_SHOWN_FOR = 5000;
/** In letters. */
const LONG_TEXT = 200;

/**
 * Shows a text in a bubble beside an element, for three seconds or until the user taps, types or scrolls. A long text
 * shows for five seconds.
 */
export function showTip(element: HTMLElement, text: string): void {
  document.querySelector('.help-tip')?.remove();
  const bubble = document.createElement('div');
  bubble.className = 'help-tip';
  bubble.setAttribute('role', 'status');
  document.body.append(bubble);
  const updatePosition = () => position(bubble, element.getBoundingClientRect());
  void showMarkup(bubble, text).then(updatePosition);
  updatePosition();
  const listening = new AbortController();
  const remove = () => {
    bubble.remove();
    listening.abort();
  };
  // A link in the text only opens if it is still there after the tap.
  const leave = ({ target }: Event) => {
    if (!(target instanceof Element && target.closest('.help-tip a'))) remove();
  };
  // A page's `scroll` events don't reach the document.
  for (const event of ['pointerdown', 'keydown', 'wheel']) {
    document.addEventListener(event, leave, { capture: true, signal: listening.signal });
  }
  setTimeout(remove, text.length > LONG_TEXT ? LONG_SHOWN_FOR : SHOWN_FOR);
}

function position(bubble: HTMLElement, sign: DOMRect): void {
  const { width, height } = bubble.getBoundingClientRect();
  const middle = sign.left + sign.width / 2;
  const left = Math.min(Math.max(8, middle - width / 2), innerWidth - width - 8);
  const isAbove = sign.top - height - 8 > 44;
  bubble.style.left = `${left}px`;
  bubble.style.top = `${isAbove ? sign.top - height - 8 : sign.bottom + 8}px`;
}

/**
 * Makes an icon explain something: a tap shows the text in a bubble. The tap doesn't reach the row or label around the
 * icon.
 */
@Directive({ selector: '[helpTip]', host: { role: 'button', tabindex: '0', 'aria-label': 'Help' } })
export class HelpTipDirective {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly helpTip = input('');

  @HostListener('keydown.enter', ['$event'])
  @HostListener('keydown.space', ['$event'])
  @HostListener('click', ['$event'])
  protected show(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    showTip(this.#element, this.helpTip());
  }
}

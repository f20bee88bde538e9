import { Directive, ElementRef, HostListener, inject, input } from '@angular/core';
import { cleanMarkup } from '@core/records/markup';

const SHOWN_FOR = 3000;

/** Explains something in a bubble, for three seconds after a tap. The tap reaches neither the row nor its label. */
@Directive({ selector: '[helpTip]', host: { role: 'button', tabindex: '0', 'aria-label': 'Help' } })
export class HelpTipDirective {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly helpTip = input('');

  @HostListener('keydown.enter', ['$event'])
  @HostListener('click', ['$event'])
  protected show(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    document.querySelector('.help-tip')?.remove();
    const bubble = document.createElement('div');
    bubble.className = 'help-tip';
    bubble.setAttribute('role', 'status');
    bubble.innerHTML = cleanMarkup(this.helpTip());
    document.body.append(bubble);
    this.#place(bubble);
    const remove = () => bubble.remove();
    bubble.addEventListener('click', remove);
    setTimeout(remove, SHOWN_FOR);
  }

  #place(bubble: HTMLElement): void {
    const sign = this.#element.getBoundingClientRect();
    const { width, height } = bubble.getBoundingClientRect();
    const middle = sign.left + sign.width / 2;
    const left = Math.min(Math.max(8, middle - width / 2), innerWidth - width - 8);
    const isAbove = sign.top - height - 8 > 44;
    bubble.style.left = `${left}px`;
    bubble.style.top = `${isAbove ? sign.top - height - 8 : sign.bottom + 8}px`;
  }
}

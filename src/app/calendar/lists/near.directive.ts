import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';

/** How far from the screen rows are drawn, so that nobody sees them come. */
const AHEAD = '1200px';

/** Tells when its element comes near the screen. */
@Directive({ selector: '[appNear]' })
export class NearDirective {
  readonly appNear = output();

  constructor() {
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        observer.disconnect();
        this.appNear.emit();
      },
      // The margin of a list that scrolls within the page has a name of its own.
      { rootMargin: AHEAD, scrollMargin: AHEAD } as IntersectionObserverInit,
    );
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}

/*
 * Shows an image's own address until loading fails, then switches to the fallback and tells the
 * parent.
 */
import { Directive, input, linkedSignal, output, signal } from '@angular/core';

/** Shows the `default` picture if an image can't be loaded. */
@Directive({
  selector: 'img[default]',
  host: {
    '[src]': 'shown()',
    '[class.image-loaded]': 'isLoaded()',
    '(load)': 'isLoaded.set(true)',
    '(error)': 'onError()',
  },
})
export class ImgDefaultDirective {
  readonly src = input<string | null>();
  readonly default = input('');
  readonly triggerError = output<true>();

  /**
   * A new `src` resets this, so it gets its own try after an earlier failure.
   */
  protected readonly shown = linkedSignal(() => this.src() ?? '');
  protected readonly isLoaded = signal(false);

  protected onError(): void {
    this.shown.set(this.default());
    this.triggerError.emit(true);
  }
}

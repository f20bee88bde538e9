import {
  Component,
  DestroyRef,
  type ElementRef,
  afterNextRender,
  inject,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';
import type SignaturePad from 'signature_pad';
import { SafePipe } from '@core/pipes/safe.pipe';

/** Black on white, as on paper, by day and by night: the picture is kept and printed. */
const INK = '#1e2632';
const PAPER = '#ffffff';
const MAX_SHARPNESS = 2;

/** A pad to sign on. Its value is the picture as a PNG data address, or "" while there is nothing on it. */
@Component({
  selector: 'app-signature',
  imports: [SafePipe],
  template: `
    <div class="head">
      <span><span [innerHTML]="label() | safe"></span><span class="star">*</span></span>
      @if (value()) {
        <button type="button" class="text-button btn-clear-signature" (click)="clear()">Clear</button>
      }
    </div>
    <div class="paper" [style.height.px]="height()">
      <canvas #canvas role="img" aria-label="Signature"></canvas>
      @if (hasFailed()) {
        <button type="button" class="text-button" (click)="start()">
          Unable to load the signature pad. Try again
        </button>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }

    .head {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 16px;
      min-height: 44px;
      color: var(--text-2);
      font: 700 13px/18px var(--ion-font-family);
    }

    .star {
      margin-left: 2px;
      color: var(--danger);
    }

    .text-button {
      font-size: 16px;
    }

    .paper {
      display: grid;
      place-items: center;
      overflow: hidden;
      border-radius: 12px;
      background: #fff;
      outline: var(--hairline) solid var(--line);
    }

    .paper > * {
      grid-area: 1 / 1;
    }

    canvas {
      display: block;
      justify-self: start;
      width: 100%;
      height: 100%;
      cursor: crosshair;
    }

    :host(.wrong) .head {
      color: var(--danger);
    }

    :host(.wrong) .paper {
      outline: 2px solid var(--danger);
    }
  `,
  host: { '[class.wrong]': 'hasError()' },
})
export class SignatureComponent {
  readonly value = model('');
  /** Markup. */
  readonly label = input('');
  readonly height = input(300);
  readonly hasError = input(false);

  protected readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  protected readonly hasFailed = signal(false);
  readonly #pad = signal<SignaturePad | null>(null);

  constructor() {
    afterNextRender(() => this.start());
    inject(DestroyRef).onDestroy(() => this.#pad()?.off());
  }

  protected async start(): Promise<void> {
    const library = await import('signature_pad').catch(() => null);
    this.hasFailed.set(!library);
    if (!library) return;
    const canvas = this.canvas().nativeElement;
    const { clientWidth: width, clientHeight: height } = canvas;
    const sharpness = Math.min(devicePixelRatio, MAX_SHARPNESS);
    canvas.width = width * sharpness;
    canvas.height = height * sharpness;
    // A turned phone must neither stretch nor empty what is already there.
    canvas.style.width = `${width}px`;
    canvas.getContext('2d')?.scale(sharpness, sharpness);
    const pad = new library.default(canvas, { penColor: INK, backgroundColor: PAPER });
    pad.addEventListener('endStroke', () => this.value.set(pad.toDataURL()));
    this.#pad.set(pad);
  }

  protected clear(): void {
    this.#pad()?.clear();
    this.value.set('');
  }
}

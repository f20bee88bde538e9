import {
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  computed,
  inject,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';
import type { default as SignaturePad, PointGroup } from 'signature_pad';
import { SafePipe } from '@core/pipes/safe.pipe';

/** Always dark on white, even in dark mode, as the image is stored and printed. */
const INK = '#1e2632';
const PAPER = '#ffffff';
const MAX_SHARPNESS = 2;
/** In pixels. Anything shorter is an accidental touch, not a signature. */
const LEAST_INK = 40;
/** The font size and margin of a typed name, in pixels. */
const FONT_SIZE = 48;
const MARGIN = 20;
/** The signature is finished after a pause this long, in milliseconds. */
const LONGEST_PAUSE = 4000;

/** While a form is opening, the element has no width, and the pad wouldn't work. */
const waitForWidth = (element: HTMLElement): Promise<void> =>
  new Promise((done) => {
    const observer = new ResizeObserver(() => {
      if (!element.clientWidth) return;
      observer.disconnect();
      done();
    });
    observer.observe(element);
  });

/**
 * A field for signing by hand or by typing a name. The value is a PNG data URL, or "" if not signed. The pad
 * only reacts to touch after a tap, so that users can scroll past it, and stops after a pause or a tap
 * elsewhere.
 */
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
    <div class="paper" [class.awake]="isAwake()" (click)="wake()" [style.height.px]="height()">
      <canvas #canvas role="img" aria-label="Signature"></canvas>
      @if (isReady() && !isAwake() && !value()) {
        <span class="hint">Tap to sign</span>
      }
      @if (hasFailed()) {
        <button type="button" class="text-button" (click)="start()">
          Unable to load the signature pad. Try again
        </button>
      }
    </div>
    @if (isReady()) {
      <input
        #name
        type="text"
        autocomplete="name"
        aria-label="Sign by typing your name"
        placeholder="Or type your name"
        [attr.aria-invalid]="hasError() || null"
        [value]="typed()"
        (input)="write(name.value)"
      />
    }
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

    .head > span {
      overflow-wrap: anywhere;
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

    .hint {
      color: #5d6674;
      pointer-events: none;
    }

    .awake {
      outline: 2px solid var(--brand-ink);
    }

    input {
      width: 100%;
      min-height: 44px;
      border-bottom: var(--hairline) solid var(--line);
    }

    input:focus {
      border-bottom: 2px solid var(--brand-ink);
    }

    :host(.wrong) .head {
      color: var(--danger);
    }

    :host(.wrong) .paper {
      outline: 2px solid var(--danger);
    }
  `,
  host: {
    '[class.wrong]': 'hasError()',
    '(document:pointerdown)': 'leave($event)',
  },
})
export class SignatureComponent {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly value = model('');
  /** Markup. */
  readonly label = input('');
  readonly height = input(300);
  readonly hasError = input(false);

  protected readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  protected readonly hasFailed = signal(false);
  protected readonly isAwake = signal(false);
  /** The typed name, for users who can't draw a signature. */
  protected readonly typed = signal('');
  readonly #pad = signal<SignaturePad | null>(null);
  protected readonly isReady = computed(() => this.#pad() !== null);
  readonly #pause = signal<ReturnType<typeof setTimeout> | undefined>(undefined);

  constructor() {
    afterNextRender(() => this.start());
    inject(DestroyRef).onDestroy(() => this.sleep());
  }

  protected async start(): Promise<void> {
    const library = await import('signature_pad').catch(() => null);
    this.hasFailed.set(!library);
    if (!library) return;
    const canvas = this.canvas().nativeElement;
    await waitForWidth(canvas);
    const { clientWidth: width, clientHeight: height } = canvas;
    const sharpness = Math.min(devicePixelRatio, MAX_SHARPNESS);
    canvas.width = width * sharpness;
    canvas.height = height * sharpness;
    // Keep the canvas at this width, as resizing it when the phone is turned would stretch or clear the
    // signature.
    canvas.style.width = `${width}px`;
    canvas.getContext('2d')?.scale(sharpness, sharpness);
    const pad = new library.default(canvas, { penColor: INK, backgroundColor: PAPER });
    pad.off();
    pad.addEventListener('beginStroke', () => clearTimeout(this.#pause()));
    pad.addEventListener('endStroke', () => {
      this.#pause.set(setTimeout(() => this.sleep(), LONGEST_PAUSE));
      if (inkIn(pad.toData()) >= LEAST_INK) this.value.set(pad.toDataURL());
      this.typed.set('');
    });
    // Mouse and pen don't scroll by dragging, so they can draw at once. The pad must be active before it
    // receives the event.
    const wakeAtOnce = ({ pointerType }: PointerEvent) => pointerType !== 'touch' && this.wake();
    canvas.parentElement?.addEventListener('pointerdown', wakeAtOnce, true);
    this.#pad.set(pad);
  }

  protected wake(): void {
    if (!this.isAwake()) this.#pad()?.on();
    this.isAwake.set(this.isReady());
  }

  protected leave({ target }: Event): void {
    if (this.isAwake() && !this.#element.contains(target as Node)) this.sleep();
  }

  protected sleep(): void {
    clearTimeout(this.#pause());
    this.#pad()?.off();
    this.isAwake.set(false);
    if (!this.value()) this.#pad()?.clear();
  }

  protected clear(): void {
    this.#empty();
    this.wake();
  }

  /** Draws the name on the pad, as large as possible. */
  protected write(name: string): void {
    this.#empty();
    this.typed.set(name);
    const canvas = this.canvas().nativeElement;
    const pen = canvas.getContext('2d');
    if (!pen || !name.trim()) return;
    const { clientWidth: width, clientHeight: height } = canvas;
    pen.font = `italic ${FONT_SIZE}px cursive`;
    const size = Math.min(FONT_SIZE, (FONT_SIZE * (width - 2 * MARGIN)) / pen.measureText(name).width);
    pen.font = `italic ${size}px cursive`;
    pen.fillStyle = INK;
    pen.fillText(name, MARGIN, height / 2 + size / 3);
    this.value.set(canvas.toDataURL());
  }

  #empty(): void {
    this.#pad()?.clear();
    this.typed.set('');
    this.value.set('');
  }
}

function inkIn(strokes: readonly PointGroup[]): number {
  let length = 0;
  for (const { points } of strokes)
    for (const [place, { x, y }] of points.entries()) {
      const before = points[place - 1];
      if (before) length += Math.hypot(x - before.x, y - before.y);
    }
  return length;
}

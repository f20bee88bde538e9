import {
  EnvironmentInjector,
  Injectable,
  type InputSignalWithTransform,
  type Type,
  inject,
  runInInjectionContext,
} from '@angular/core';
import { Router } from '@angular/router';
import type { ModalOptions } from '@ionic/angular';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import type { ModalController } from '@ionic/angular/modal-controller';
import { now } from '@core/records/clock';
import { isAskedToLeave } from '@core/page/may-leave';
import { StateService } from '@core/state/state.service';
import { dismissAll, tidyUpAfter } from './overlays';
import { PageHistory } from './page-history';

/** With what a modal closes itself and hands its result back. */
export interface ModalHandle<R = undefined> {
  dismiss(result?: R, role?: string): Promise<boolean>;
  /** Asked before the modal closes. The way back, Escape and a tap beside it have the role "backdrop". */
  canDismiss?: boolean | ((result?: unknown, role?: string) => Promise<boolean>);
  /** For a dialog in which nothing is typed: a tap beside it closes it too. */
  backdropDismiss?: boolean;
}

/**
 * The handle of the modal that a component is shown in. Keep it in a field named `handle`: its type is then the type
 * of what `openModal` resolves to.
 */
export function injectModal<R = undefined>(): ModalHandle<R> {
  return inject(IonModalToken) as unknown as ModalHandle<R>;
}

/** Full page; a card at the bottom that a tap outside closes; a dialog that only its own buttons close. */
export type ModalLook = 'page' | 'modal-popover' | 'modal-popup';

/** What an input takes; nothing for other fields. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- with `unknown` no input would match, and nothing be checked
type Given<S> = S extends InputSignalWithTransform<any, infer V> ? V : never;

/** The inputs of a modal component, as plain values. */
export type ModalInputs<C> = {
  readonly [K in keyof C as [Given<C[K]>] extends [never] ? never : K]?: Given<C[K]>;
};

export type ModalResult<C> = C extends { readonly handle: ModalHandle<infer R> } ? R : undefined;

const pathOf = (url: string) => url.split('?')[0];

/** Presents components over the page. */
@Injectable({ providedIn: 'root' })
export class ModalService {
  readonly #injector = inject(EnvironmentInjector);
  /** Nothing until a modal was opened. */
  #controller?: ModalController;
  readonly #history = inject(PageHistory);
  readonly #router = inject(Router);
  readonly #state = inject(StateService);
  /** What is on the screen, or on its way there. */
  readonly #open = new Set<Type<object>>();
  currentModal?: HTMLIonModalElement;

  /**
   * Opens a modal and resolves to its result, or to nothing when it was left without one. A second tap, which comes before
   * the modal shows, opens no second one, however long what is loaded for it takes. Nor does one that comes when another
   * page is on its way, as the modal would lie over that.
   *
   * When a change was refused or never answered meanwhile, the lists beneath look again: who closes the form mostly wants to
   * see whether it is there, and their first look may have failed with the same connection.
   */
  async openModal<C extends object>(
    component: Type<C>,
    inputs: ModalInputs<C> = {},
    look: ModalLook = 'page',
  ): Promise<ModalResult<C> | undefined> {
    if (this.#open.has(component) || this.#isLeaving()) return undefined;
    this.#open.add(component);
    const page = this.#page();
    const { lastestRefusalTime } = this.#state.globalState;
    const refusalBefore = lastestRefusalTime();
    try {
      const modal = await this.#present(component, inputs, {
        cssClass: look === 'page' ? undefined : look,
        backdropDismiss: look !== 'modal-popup',
      });
      // Until it shows, the page beneath takes taps, on its way back too.
      if (this.#isLeaving() || this.#page() !== page) void modal.dismiss();
      return (await modal.onWillDismiss<ModalResult<C>>()).data;
    } finally {
      this.#open.delete(component);
      if (lastestRefusalTime() !== refusalBefore) lastestRefusalTime.set(now());
    }
  }

  async show<C extends object>(
    component: Type<C>,
    inputs: ModalInputs<C> = {},
    {
      onDissmis,
      ...options
    }: Partial<ModalOptions> & { onDissmis?: (detail: { data?: unknown; role?: string }) => void } = {},
  ): Promise<void> {
    const modal = await this.#present(component, inputs, options);
    if (onDissmis) void modal.onWillDismiss().then(onDissmis);
  }

  async close(): Promise<void> {
    await this.currentModal?.dismiss();
  }

  /** Clears the page of every modal, the topmost first. */
  async closeAll(): Promise<void> {
    if (this.#controller) await dismissAll(this.#controller);
  }

  /** Takes the menus away, and waits until the user has left the forms that lie over the page. */
  async uncoverPage(): Promise<void> {
    let top = await this.#controller?.getTop();
    while (top) {
      if (top.classList.contains('modal-popover')) await top.dismiss();
      if (top.isConnected) await top.onDidDismiss();
      top = await this.#controller?.getTop();
    }
  }

  /** Fetches what modals need. The app's first page doesn't wait for it, and later there may be no connection. */
  async prepare(): Promise<void> {
    await this.#load();
  }

  async #load(): Promise<ModalController> {
    const { ModalController } = await import('@ionic/angular/modal-controller');
    return (this.#controller ??= runInInjectionContext(this.#injector, () => new ModalController()));
  }

  #isLeaving(): boolean {
    const coming = this.#router.currentNavigation();
    return (
      coming !== null &&
      !isAskedToLeave() &&
      pathOf(`${coming.finalUrl ?? coming.extractedUrl}`) !== this.#page()
    );
  }

  #page(): string | undefined {
    return pathOf(this.#router.url);
  }

  async #present(
    component: Type<object>,
    inputs: object,
    options: Partial<ModalOptions>,
  ): Promise<HTMLIonModalElement> {
    // An input that is handed on as undefined would lose its default.
    const given = Object.entries(inputs).filter(([, value]) => value !== undefined);
    const componentProps = Object.fromEntries(given);
    const controller = await this.#load();
    const modal = await this.#history.expect(controller.create({ ...options, component, componentProps }));
    this.currentModal = modal;
    tidyUpAfter(modal);
    this.#history.cover(modal);
    void modal.onDidDismiss().then(() => {
      // It would keep all that was typed there, card numbers too.
      if (this.currentModal === modal) this.currentModal = undefined;
    });
    await modal.present();
    return modal;
  }
}

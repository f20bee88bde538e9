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

/** Closes a modal from inside, and returns its result. */
export interface ModalHandle<R = undefined> {
  dismiss(result?: R, role?: string): Promise<boolean>;
  /** Called before the modal closes. The role is "backdrop" for Escape, going back, or tapping outside. */
  canDismiss?: boolean | ((result?: unknown, role?: string) => Promise<boolean>);
  /** Set this if nothing is typed in the dialog, so that a tap outside closes it. */
  backdropDismiss?: boolean;
}

/**
 * Returns the handle of the modal that shows this component. Keep it in a field named `handle`, as
 * `openModal` takes the type of its result from there.
 */
export function injectModal<R = undefined>(): ModalHandle<R> {
  return inject(IonModalToken) as unknown as ModalHandle<R>;
}

/**
 * "page" fills the screen, "modal-popover" is a card at the bottom that closes on a tap outside, and
 * "modal-popup" is a dialog that only closes with its own buttons.
 */
export type ModalLook = 'page' | 'modal-popover' | 'modal-popup';

/** The value type of an input, or `never` for other fields. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- `unknown` wouldn't match any input, so nothing would be checked
type Given<S> = S extends InputSignalWithTransform<any, infer V> ? V : never;

/** The inputs of a modal component, as plain values. */
export type ModalInputs<C> = {
  readonly [K in keyof C as [Given<C[K]>] extends [never] ? never : K]?: Given<C[K]>;
};

export type ModalResult<C> = C extends { readonly handle: ModalHandle<infer R> } ? R : undefined;

const pathOf = (url: string) => url.split('?')[0];

/**
 * Opens components as modals over the page. Use `openModal` for everything from small menus to whole forms.
 */
@Injectable({ providedIn: 'root' })
export class ModalService {
  readonly #injector = inject(EnvironmentInjector);
  /** Undefined until the first modal opens. */
  #controller?: ModalController;
  readonly #history = inject(PageHistory);
  readonly #router = inject(Router);
  readonly #state = inject(StateService);
  /** The components that are open or opening. */
  readonly #open = new Set<Type<object>>();
  currentModal?: HTMLIonModalElement;

  /**
   * Opens a modal and resolves to its result, or to undefined if it was closed without one. It doesn't open
   * if the same modal is already open or loading (after a double tap), or if the user is leaving the page.
   *
   * If a change was refused or got no response while the modal was open, the lists beneath reload after it
   * closes, as the user will want to see whether the change was saved.
   */
  async openModal<C extends object>(
    component: Type<C>,
    inputs: ModalInputs<C> = {},
    look: ModalLook = 'page',
  ): Promise<ModalResult<C> | undefined> {
    if (this.#open.has(component) || this.#isLeaving()) return undefined;
    this.#open.add(component);
    const page = this.#page();
    const { latestRefusalTime } = this.#state.globalState;
    const refusalBefore = latestRefusalTime();
    try {
      const modal = await this.#present(component, inputs, {
        cssClass: look === 'page' ? undefined : look,
        backdropDismiss: look !== 'modal-popup',
      });
      // The page beneath still reacts to taps until the modal shows, so the user may have left it.
      if (this.#isLeaving() || this.#page() !== page) void modal.dismiss();
      return (await modal.onWillDismiss<ModalResult<C>>()).data;
    } finally {
      this.#open.delete(component);
      if (latestRefusalTime() !== refusalBefore) latestRefusalTime.set(now());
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

  /** Closes all modals, starting from the top. */
  async closeAll(): Promise<void> {
    if (this.#controller) await dismissAll(this.#controller);
  }

  /** Closes menus, and waits until the user has closed any forms. */
  async uncoverPage(): Promise<void> {
    let top = await this.#controller?.getTop();
    while (top) {
      if (top.classList.contains('modal-popover')) await top.dismiss();
      if (top.isConnected) await top.onDidDismiss();
      top = await this.#controller?.getTop();
    }
  }

  /**
   * Loads the code for modals in advance, as the connection may be lost later. The first page doesn't wait
   * for it.
   */
  async prepare(): Promise<void> {
    await this.#load();
  }

  async #load(): Promise<ModalController> {
    const { ModalController } = await import('@ionic/angular/modal-controller');
    return (this.#controller ??= runInInjectionContext(this.#injector, () => new ModalController()));
  }

  #isLeaving(): boolean {
    const navigation = this.#router.currentNavigation();
    return (
      navigation !== null &&
      !isAskedToLeave() &&
      pathOf(`${navigation.finalUrl ?? navigation.extractedUrl}`) !== this.#page()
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
    // Passing undefined to an input would replace its default.
    const given = Object.entries(inputs).filter(([, value]) => value !== undefined);
    const componentProps = Object.fromEntries(given);
    const controller = await this.#load();
    const modal = await this.#history.expect(controller.create({ ...options, component, componentProps }));
    this.currentModal = modal;
    tidyUpAfter(modal);
    this.#history.cover(modal);
    void modal.onDidDismiss().then(() => {
      // Release the modal, as it would keep everything that was typed there, including card numbers.
      if (this.currentModal === modal) this.currentModal = undefined;
    });
    await modal.present();
    return modal;
  }
}

import { Injectable, Injector, inject } from '@angular/core';
import type { AlertButton } from '@ionic/angular';
import type { AlertController } from '@ionic/angular/alert-controller';
import { wordsOf } from '@core/records/show-markup';
import { Guard } from './guard';
import { dismissAll, tidyUpAfter } from './overlays';
import { PageHistory } from './page-history';

export type Answer = 'yes' | 'no' | 'closed';

export interface Question {
  readonly message: string;
  readonly header?: string;
  readonly subHeader?: string;
  readonly yes?: string;
  readonly no?: string;
  /** Emphasises "no" instead of "yes". */
  readonly isNoRecommended?: boolean;
  readonly cssClass?: string;
  /** Runs within the tap on "yes", as browsers only open windows or start calls during a tap. */
  readonly inTap?: () => void;
  /** Leave out the close button if something would be lost without an answer. */
  readonly needsAnswer?: boolean;
}

interface Dialog {
  readonly message: string;
  readonly header: string;
  readonly subHeader?: string;
  readonly classes?: readonly string[];
  readonly buttons: AlertButton[];
  readonly needsAnswer?: boolean;
}

const CLOSE: AlertButton = {
  text: '',
  role: 'cancel',
  cssClass: 'close',
  htmlAttributes: { 'aria-label': 'Close' },
};

const load = () =>
  Promise.all([
    import('@ionic/angular/alert-controller'),
    import('@core/records/clean-markup'),
    import('@core/records/whole-dates'),
  ]);

/** Shows messages and questions in a dialog. Messages are markup, and are made safe before they show. */
@Injectable({ providedIn: 'root' })
export class AlertService {
  readonly #injector = inject(Injector);
  readonly #history = inject(PageHistory);
  #controller?: AlertController;
  readonly #asking = new Guard();

  /**
   * Loads the code for dialogs in advance, as the connection may be lost later. The first page doesn't wait
   * for it.
   */
  async prepare(): Promise<void> {
    await load();
  }

  async info(message: string, header = 'Information', subHeader = '', button = 'OK'): Promise<void> {
    const buttons: AlertButton[] = [{ text: button, role: 'cancel', cssClass: 'submit' }, CLOSE];
    await this.#present({ message, header, subHeader, buttons });
  }

  /** Like `info`, but the user has to confirm the message. Resolves after that. */
  async tell({ message, header }: { readonly message: string; readonly header: string }): Promise<void> {
    const buttons: AlertButton[] = [{ text: 'OK', role: 'cancel', cssClass: 'submit' }];
    const alert = await this.#present({ message, header, buttons, needsAnswer: true });
    await alert.onDidDismiss();
  }

  /**
   * Asks a question and resolves to the answer. It is "closed" if the user taps the close button or outside
   * the dialog, or if another question is already open because of a double tap.
   */
  async ask(question: Question): Promise<Answer> {
    return (await this.#asking.run(() => this.#ask(question))) ?? 'closed';
  }

  async #ask(question: Question): Promise<Answer> {
    const { message, header = 'Confirmation', subHeader, yes, no, cssClass, inTap, needsAnswer } = question;
    const [noLook, yesLook] = question.isNoRecommended ? ['submit', ''] : ['', 'submit'];
    const alert = await this.#present({
      message,
      header,
      subHeader,
      classes: ['left-content', ...(cssClass ? [cssClass] : [])],
      buttons: [
        { text: no || 'No', role: 'no', cssClass: noLook },
        { text: yes || 'Yes', role: 'yes', cssClass: yesLook, handler: inTap },
        ...(needsAnswer ? [] : [CLOSE]),
      ],
      needsAnswer,
    });
    const { role } = await alert.onDidDismiss();
    return role === 'yes' || role === 'no' ? role : 'closed';
  }

  async confirm(
    message: string,
    header: string | undefined,
    callback: (isYes?: true) => void,
    yes?: string,
    no?: string,
    subHeader?: string,
    cssClass?: string,
  ): Promise<void> {
    const answer = await this.ask({ message, header, subHeader, yes, no, cssClass });
    if (answer === 'yes') callback(true);
    else callback();
  }

  async prompt(
    message: string,
    header = 'Prompt',
    callback: (isYes: boolean) => void,
    yes?: string,
    no?: string,
    subHeader?: string,
  ): Promise<void> {
    await this.#present({
      message,
      header,
      subHeader,
      classes: ['three-answers'],
      buttons: [
        { text: 'Cancel', role: 'cancel' },
        { text: no || 'No', handler: () => callback(false) },
        { text: yes || 'Yes', cssClass: 'submit', handler: () => callback(true) },
        CLOSE,
      ],
    });
  }

  /** Closes all open dialogs without an answer. */
  async closeAll(): Promise<void> {
    if (this.#controller) await dismissAll(this.#controller);
  }

  async #present({
    message,
    header,
    subHeader,
    classes = [],
    buttons,
    needsAnswer,
  }: Dialog): Promise<HTMLIonAlertElement> {
    const [{ AlertController }, { cleanMarkup }, { keepDatesWhole }] = await load();
    this.#controller = this.#injector.get(AlertController);
    const opening = this.#controller.create({
      // Ionic shows headers as plain text.
      header: wordsOf(header),
      subHeader: subHeader && wordsOf(subHeader),
      message: keepDatesWhole(cleanMarkup(message)),
      cssClass: ['korvanta-alert', ...classes],
      buttons,
      backdropDismiss: !needsAnswer,
    });
    const alert = await this.#history.expect(opening);
    tidyUpAfter(alert);
    this.#history.cover(alert);
    await alert.present();
    return alert;
  }
}

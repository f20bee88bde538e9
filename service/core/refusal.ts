/** An error whose text is shown to the user. */
export class Refusal extends Error {
  /** Data that the app needs to ask the user about it. */
  readonly details: object;

  constructor(text: string, details: object = {}) {
    super(text);
    this.details = details;
  }
}

/** Usage: `throw refuse('text')`. */
export const refuse = (text: string, details?: object) => new Refusal(text, details);

/** Thrown if the token of a request is no longer valid. */
export class SessionEnded extends Error {}

/** Becomes the reply that tells the user why nothing was done. */
export class Refusal extends Error {
  /** What the app needs to ask about it, beside the text. */
  readonly details: object;

  constructor(text: string, details: object = {}) {
    super(text);
    this.details = details;
  }
}

/** A handler says `throw refuse('text')`. */
export const refuse = (text: string, details?: object) => new Refusal(text, details);

/** Thrown when the token that came with a request opens nothing any more. */
export class SessionEnded extends Error {}

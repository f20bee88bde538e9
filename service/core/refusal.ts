/** Thrown by a handler, becomes the reply that tells the user why nothing was done. */
export class Refusal extends Error {
  readonly field: string;

  constructor(text: string, field: string) {
    super(text);
    this.field = field;
  }
}

/** `throw refuse('text')`. A few codes name the inner field `errors` or `error_message`. */
export function refuse(text: string, field: 'error' | 'errors' | 'error_message' = 'error'): Refusal {
  return new Refusal(text, field);
}

/** Thrown when the token that came with a request opens nothing any more. */
export class SessionEnded extends Error {}

/** Becomes the reply that tells the user why nothing was done. */
export class Refusal extends Error {}

/** A handler says `throw refuse('text')`. */
export const refuse = (text: string) => new Refusal(text);

/** Thrown when the token that came with a request opens nothing any more. */
export class SessionEnded extends Error {}

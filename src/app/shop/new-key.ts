/** Names a client's yes to a payment, so that the service takes it once however often it is sent. */
export const newKey = (): string =>
  [...crypto.getRandomValues(new Uint32Array(4))].map((part) => part.toString(36)).join('');

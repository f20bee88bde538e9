/** Names what a client sends, such as their yes to a payment: however often it is sent, the service takes it once. */
export const newKey = (): string =>
  [...crypto.getRandomValues(new Uint32Array(4))].map((part) => part.toString(36)).join('');

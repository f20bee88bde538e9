/**
 * Returns a unique key for a request, such as a payment. If it is sent more than once, the service processes
 * it only once.
 */
export const newKey = (): string =>
  [...crypto.getRandomValues(new Uint32Array(4))].map((part) => part.toString(36)).join('');

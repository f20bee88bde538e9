const MARKER = 'authtoken';

/**
 * Returns the sign-on token from an address, undefined if the user is still signing on, or null if the sign-on failed. Only
 * the path counts, as the query may contain the return address.
 */
export function findSsoToken(address: string): string | null | undefined {
  const path = URL.canParse(address) ? new URL(address).pathname : '';
  if (!path.includes(MARKER)) return undefined;
  const start = path.indexOf(`${MARKER}/`);
  return start < 0 ? null : path.slice(start + MARKER.length + 1);
}

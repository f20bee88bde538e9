const MARK = 'authtoken';

/**
 * The sign-on token in an address: nothing while the user is still signing on, null when the sign-on went wrong. A
 * query may name the address to come back to, so only the path counts.
 */
export function findSsoToken(address: string): string | null | undefined {
  const path = URL.canParse(address) ? new URL(address).pathname : '';
  if (!path.includes(MARK)) return undefined;
  const start = path.indexOf(`${MARK}/`);
  return start < 0 ? null : path.slice(start + MARK.length + 1);
}

/*
 * Hashes passwords slowly with scrypt, and creates and digests random secrets. A password's salt
 * is stored with its key, so that `checkPassword` can derive the key again.
 */
import { createHash, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

export function hashPassword(password: string): string {
  const salt = randomBytes(16);
  // A dot never occurs in base64url, so it separates the two parts unambiguously.
  return `${salt.toString('base64url')}.${scryptSync(password, salt, 32).toString('base64url')}`;
}

export function checkPassword(password: string, hash: string): boolean {
  const [salt = '', key = ''] = hash.split('.');
  const expected = Buffer.from(key, 'base64url');
  return timingSafeEqual(scryptSync(password, Buffer.from(salt, 'base64url'), 32), expected);
}

export function newSecret(): string {
  return randomBytes(24).toString('hex');
}

/** A fast hash is enough for random secrets, as they can't be guessed. */
export function digest(secret: string): string {
  return createHash('sha256').update(secret).digest('base64url');
}

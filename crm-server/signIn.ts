import { createHash, timingSafeEqual } from 'node:crypto';
import type { User } from './state.ts';

/** Uses an unknown scheme, because browsers would open their own sign-in dialog for "Basic". */
export const challenge = { 'www-authenticate': 'X-Basic realm="CRM", charset="UTF-8"' } as const;

const digest = (text: string) => Uint8Array.from(createHash('sha256').update(text).digest());

export const basicAuthorization = (name: string, password: string): string =>
  `Basic ${Buffer.from(`${name}:${password}`).toString('base64')}`;

/**
 * Returns the user of an Authorization header if name and password are correct. Takes the same time for unknown names,
 * so that attackers can't find out which names exist.
 */
export function findUser(authorization: string | undefined, users: ReadonlyMap<string, User>): User | undefined {
  const encoded = /^Basic +([A-Za-z0-9+/=]+)$/i.exec(authorization ?? '')?.[1];
  if (encoded === undefined) return undefined;
  const credentials = Buffer.from(encoded, 'base64').toString();
  const colon = credentials.indexOf(':');
  if (colon < 0) return undefined;
  const user = users.get(credentials.slice(0, colon));
  const isRight = timingSafeEqual(digest(credentials.slice(colon + 1)), digest(user?.password ?? ''));
  return isRight ? user : undefined;
}

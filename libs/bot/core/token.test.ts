/*
 * Tests that the token service caches a token only while it is valid for long enough and its
 * generator is still the current one, and that a failed attempt leaves nothing behind. The tokens
 * are built here with a dummy header and signature, since only the claims are read.
 */
import { expect, it, vi } from 'vitest';
import { AuthTokenService } from './token.ts';

const now = () => Date.now() / 1000;
/**
 * A claim passed as undefined overrides the default and is then left out of the JSON, which yields
 * a token without it.
 */
const tokenOf = (claims: object) =>
  `h.${Buffer.from(JSON.stringify({ iat: now() - 1, exp: now() + 3600, channelId: 'c', userId: 'Zoë?', ...claims })).toString('base64url')}.s`;

it('requests a new token only when the cached one is about to expire', async () => {
  const service = new AuthTokenService();
  const generator = vi.fn(() => Promise.resolve(tokenOf({})));
  service.setFetch(generator);
  expect((await service.get()).getClaim('userId')).toBe('Zoë?');
  await service.get();
  expect(generator).toHaveBeenCalledTimes(1);

  // Ten seconds are enough to pass the check, but less than the 30 that a cached token must have
  // left.
  const expiringGenerator = vi.fn(() => tokenOf({ exp: now() + 10 }));
  service.setFetch(expiringGenerator);
  await service.get();
  await service.get();
  expect(expiringGenerator).toHaveBeenCalledTimes(2);
});

it("doesn't cache a token of the previous user", async () => {
  const service = new AuthTokenService();
  let answer = (_token: string) => {};
  service.setFetch(() => new Promise((resolve) => (answer = resolve)));
  // `get` calls the generator before it first waits, so `answer` is already set when the generator
  // is replaced.
  const previousUsersToken = service.get();
  service.setFetch(() => tokenOf({ userId: 'next' }));
  answer(tokenOf({ userId: 'last' }));
  await previousUsersToken;
  expect((await service.get()).getClaim('userId')).toBe('next');
});

it.each([
  ['AuthNoToken', () => ''],
  ['AuthNoToken', () => 'no token'],
  ['AuthNoToken', () => tokenOf({ userId: undefined })],
  ['AuthExpLessThanIat', () => tokenOf({ iat: 5, exp: 5 })],
  ['AuthExpiredToken', () => tokenOf({ iat: 5, exp: 6 })],
  ['Signed out', () => Promise.reject(new Error('Signed out'))],
])('rejects with %s on every attempt', async (name, generator) => {
  const service = new AuthTokenService();
  service.setFetch(generator);
  await expect(service.get()).rejects.toThrow(name);
  await expect(service.get()).rejects.toThrow(name);
});

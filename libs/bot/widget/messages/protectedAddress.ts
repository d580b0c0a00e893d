import type { MergedSettings } from '../../sdk/settings.ts';

const hasToken = (address: string) => /token=[a-z\d.]/i.test(address);

/**
 * Adds the user's token to the address of an attachment on the assistant's server. Other servers must not get the
 * token.
 */
export function withToken(
  address: string,
  token: string | undefined,
  { URI, enableSecureConnection }: Pick<MergedSettings, 'URI' | 'enableSecureConnection'>,
): string {
  const server = `${enableSecureConnection ? 'https' : 'http'}://${URI}`;
  if (!token || hasToken(address) || !URL.canParse(address) || !URL.canParse(server)) return address;
  const url = new URL(address);
  if (url.origin !== new URL(server).origin) return address;
  url.searchParams.set('token', token);
  return url.href;
}

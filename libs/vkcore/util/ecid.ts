const header = 'x-correlation-id';

/** By which the server's own logs find a request, if it told. */
export function getEcid(headers: Readonly<Record<string, string>> | undefined): string | undefined {
  return headers?.[header] || undefined;
}

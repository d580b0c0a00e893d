const header = 'x-correlation-id';

/** Returns the ID of a request in the server's logs. Undefined if the server didn't send one. */
export function getEcid(headers: Readonly<Record<string, string>> | undefined): string | undefined {
  return headers?.[header] || undefined;
}

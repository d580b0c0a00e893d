export interface Token {
  readonly value: string;
  /** Milliseconds since 1970. */
  readonly expires: number;
  /** Refresh token, which gets the next token without asking the user. */
  readonly refresh?: string;
}

/** Safety margin in milliseconds. A token counts as expired that much earlier, so that no request arrives too late. */
const margin = 60_000;

export const isFresh = (token: Token | undefined): token is Token =>
  token !== undefined && token.expires - margin > Date.now();

/** Reads `{ "access_token": "...", "expires_in": 3600 }`, either parsed or as text. Undefined if it's anything else. */
export function readToken(answer: unknown): Token | undefined {
  if (typeof answer === 'string') {
    try {
      return readToken(JSON.parse(answer));
    } catch {
      return undefined;
    }
  }
  if (typeof answer !== 'object' || answer === null) return undefined;
  const { access_token: value, expires_in: seconds = 3600, refresh_token: refresh } = answer as Record<string, unknown>;
  if (typeof value !== 'string') return undefined;
  return { value, expires: Date.now() + Number(seconds) * 1000, ...(typeof refresh === 'string' && { refresh }) };
}

import { createHash, randomUUID } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';

/** Data of an authorization code, which an app can exchange for tokens only once. */
export interface Grant {
  readonly user: string;
  readonly clientId: string;
  readonly redirectUri: string;
  /** SHA-256 of a text that only the requesting app knows. */
  readonly challenge: string;
}

/** Lifetime of an access token, in seconds. */
export const tokenLife = 3600;

/** Sessions that users opened on the server's own pages, and tokens that were issued to apps. */
export class SignIns {
  readonly #sessions = new Map<string, string>();
  readonly #tokens = new Map<string, string>();
  readonly #refreshTokens = new Map<string, string>();
  readonly #grants = new Map<string, Grant>();

  /** Returns the names of the users to whom the request's session and token belong. */
  userOf({ cookie = '', authorization = '' }: IncomingHttpHeaders) {
    const session = /(?:^|; *)crm-session=([^;]+)/.exec(cookie)?.[1] ?? '';
    const token = /^Bearer +(\S+)$/i.exec(authorization)?.[1] ?? '';
    return { bySession: this.#sessions.get(session), byToken: this.#tokens.get(token) };
  }

  openSession(user: string): string {
    return this.#addWithNewKey(this.#sessions, user);
  }

  createToken(user: string): string {
    return this.#addWithNewKey(this.#tokens, user);
  }

  createRefreshToken(user: string): string {
    return this.#addWithNewKey(this.#refreshTokens, user);
  }

  takeRefreshToken(token: string): string | undefined {
    return this.#take(this.#refreshTokens, token);
  }

  createCode(grant: Grant): string {
    return this.#addWithNewKey(this.#grants, grant);
  }

  /** Returns the user's name. Undefined unless the code comes from the app that requested it. */
  takeCode(code: string, clientId: string, redirectUri: string, verifier: string): string | undefined {
    const grant = this.#take(this.#grants, code);
    const challenge = createHash('sha256').update(verifier).digest('base64url');
    const isFromRequester =
      grant?.clientId === clientId && grant.redirectUri === redirectUri && grant.challenge === challenge;
    return isFromRequester ? grant.user : undefined;
  }

  /** Ends all sessions of the user, and revokes their tokens. */
  signOut(user: string): void {
    for (const map of [this.#sessions, this.#tokens, this.#refreshTokens]) {
      for (const [key, owner] of map) if (owner === user) map.delete(key);
    }
  }

  #addWithNewKey<Value>(map: Map<string, Value>, value: Value): string {
    const key = randomUUID();
    map.set(key, value);
    return key;
  }

  #take<Value>(map: Map<string, Value>, key: string): Value | undefined {
    const value = map.get(key);
    map.delete(key);
    return value;
  }
}

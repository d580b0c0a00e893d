import { createHash, randomUUID } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';

/** What an app gets when it asks to act for a user: good for one trade against tokens. */
export interface Grant {
  readonly user: string;
  readonly clientId: string;
  readonly redirectUri: string;
  /** The SHA-256 of a text that only the asking app knows. */
  readonly challenge: string;
}

/** Seconds that an access token lives. */
export const tokenLife = 3600;

/** Who has signed in on the server's own pages, and what was handed out to apps since. */
export class SignIns {
  readonly #sessions = new Map<string, string>();
  readonly #tokens = new Map<string, string>();
  readonly #refreshTokens = new Map<string, string>();
  readonly #grants = new Map<string, Grant>();

  /** The user's name of a session or a token. */
  userOf({ cookie = '', authorization = '' }: IncomingHttpHeaders) {
    const session = /(?:^|; *)crm-session=([^;]+)/.exec(cookie)?.[1] ?? '';
    const token = /^Bearer +(\S+)$/i.exec(authorization)?.[1] ?? '';
    return { bySession: this.#sessions.get(session), byToken: this.#tokens.get(token) };
  }

  openSession(user: string): string {
    return this.#keep(this.#sessions, user);
  }

  createToken(user: string): string {
    return this.#keep(this.#tokens, user);
  }

  createRefreshToken(user: string): string {
    return this.#keep(this.#refreshTokens, user);
  }

  takeRefreshToken(token: string): string | undefined {
    return this.#take(this.#refreshTokens, token);
  }

  createCode(grant: Grant): string {
    return this.#keep(this.#grants, grant);
  }

  /** Undefined unless it is the app that asked for the code. */
  takeCode(code: string, clientId: string, redirectUri: string, verifier: string): string | undefined {
    const grant = this.#take(this.#grants, code);
    const challenge = createHash('sha256').update(verifier).digest('base64url');
    const isAsker = grant?.clientId === clientId && grant.redirectUri === redirectUri && grant.challenge === challenge;
    return isAsker ? grant.user : undefined;
  }

  /** Ends all that the user has open. */
  signOut(user: string): void {
    for (const map of [this.#sessions, this.#tokens, this.#refreshTokens]) {
      for (const [key, owner] of map) if (owner === user) map.delete(key);
    }
  }

  #keep<Value>(map: Map<string, Value>, value: Value): string {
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

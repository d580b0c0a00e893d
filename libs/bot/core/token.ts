import { isFunction } from './dispatcher.ts';
import { coreError } from './errors.ts';

/** Returns a new JSON Web Token for the user of the host application. */
export type TokenGenerator = () => string | Promise<string>;

type Claims = Readonly<Record<string, unknown>>;

/** Returns the payload of a JSON Web Token. Verifying the signature is up to the server. */
function readClaims(token: string): Claims {
  try {
    const encoded = token.split('.')[1] ?? '';
    const bytes = Uint8Array.from(atob(encoded.replaceAll('-', '+').replaceAll('_', '/')), (byte) =>
      byte.charCodeAt(0),
    );
    const claims: unknown = JSON.parse(new TextDecoder().decode(bytes));
    return typeof claims === 'object' && claims !== null ? { ...claims } : {};
  } catch (error) {
    throw coreError('AuthNoToken', error);
  }
}

export class Token {
  readonly #claims: Claims;

  constructor(readonly token: string) {
    this.#claims = readClaims(token);
  }

  getClaim(name: string): unknown {
    return this.#claims[name];
  }

  /** Whether the token will still be valid in `time` milliseconds. */
  isValidFor(time = 0): boolean {
    return Number(this.getClaim('exp')) * 1000 > Date.now() + time;
  }
}

/**
 * Minimum remaining validity of a cached token, in milliseconds, so that it doesn't expire on the way to the server.
 */
const minRemainingValidity = 30_000;

function check(text: unknown): Token {
  if (typeof text !== 'string' || !text) throw coreError('AuthNoToken');
  const token = new Token(text);
  const [issued, expires] = [token.getClaim('iat'), token.getClaim('exp')];
  if (typeof issued !== 'number' || typeof expires !== 'number') throw coreError('AuthNoToken', 'no "iat" or "exp"');
  if (expires <= issued) throw coreError('AuthExpLessThanIat');
  for (const name of ['channelId', 'userId']) {
    if (typeof token.getClaim(name) !== 'string') throw coreError('AuthNoToken', `no "${name}"`);
  }
  if (!token.isValidFor()) throw coreError('AuthExpiredToken');
  return token;
}

/** Provides the tokens that authenticate the user to the assistant's server, and caches the latest one. */
export class AuthTokenService {
  static #shared: AuthTokenService | undefined;

  /** The instance shared by all clients of a page. */
  static getInstance(): AuthTokenService {
    AuthTokenService.#shared ??= new AuthTokenService();
    return AuthTokenService.#shared;
  }

  #fetch: TokenGenerator = () => '';
  #cached: Token | undefined;

  setFetch(generator: TokenGenerator): void {
    if (!isFunction(generator)) {
      throw new Error(
        "'generateAuthToken' is not a function. Create a function that returns a Promise that resolves to a new JWT when called.",
      );
    }
    this.#fetch = generator;
    this.reset();
  }

  async get(): Promise<Token> {
    if (this.#cached?.isValidFor(minRemainingValidity)) return this.#cached;
    const fetch = this.#fetch;
    const token = check(await fetch());
    // In the meantime, another user may have signed in with another generator.
    if (fetch === this.#fetch) this.#cached = token;
    return token;
  }

  reset(): void {
    this.#cached = undefined;
  }
}

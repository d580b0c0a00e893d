import { type HeaderRecord, secrets } from '../http/records.ts';
import { toByteText } from '../store/byteData.ts';
import { getValue, isObject } from '../store/paths.ts';

/** Returns the names of the headers that responses depend on. */
export const readVary = (vary: string | null | undefined): readonly string[] =>
  (vary ?? '')
    .split(',')
    .map((name) => name.trim().toLowerCase())
    .filter((name) => name !== '');

/** Describes for which requests a response may be used. */
export interface Variant {
  /** The response's "Vary" header, with the names of the request headers that it depends on. */
  readonly vary: string | undefined;
  /** Headers of the request that the response was given to. */
  readonly headers: HeaderRecord;
  /** Digests of secret headers by name. */
  readonly secretDigests?: Readonly<Record<string, string>> | undefined;
}

const isVariant = (value: unknown): value is Variant => isObject(value) && isObject(value.headers);

const encode = (text: string) => new TextEncoder().encode(text);

/** Slow on purpose, so that passwords can't be guessed. */
async function digest(text: string, salt: string): Promise<string> {
  const key = await crypto.subtle.importKey('raw', encode(text), 'PBKDF2', false, ['deriveBits']);
  const algorithm = { name: 'PBKDF2', hash: 'SHA-256', salt: encode(salt), iterations: 100_000 };
  return btoa(toByteText(await crypto.subtle.deriveBits(algorithm, key, 256)));
}

/**
 * Checks whether a stored response was given to a similar request, and to the same user if the response depends on the
 * user.
 */
export class VaryTest {
  readonly #salt = Math.random().toString(36).slice(2);
  readonly #digests = new Map<string, Promise<string>>();

  #digest(text: string, salt: string): Promise<string> {
    const id = `${salt} ${text}`;
    const cachedDigest = this.#digests.get(id) ?? digest(text, salt);
    this.#digests.set(id, cachedDigest);
    return cachedDigest;
  }

  /**
   * Returns digests, which are stored instead of a request's secrets. Pages without HTTPS can't create digests, so
   * their requests never find a response that depends on a secret.
   */
  async digestSecrets({ headers }: Request, response: Response): Promise<Readonly<Record<string, string>>> {
    const names = readVary(response.headers.get('vary')).filter((name) => secrets.includes(name) && headers.get(name));
    if (names.length === 0 || !crypto.subtle) return {};
    const digests = names.map(async (name) => {
      return [name, `${this.#salt} ${await this.#digest(headers.get(name) ?? '', this.#salt)}`] as const;
    });
    return Object.fromEntries(await Promise.all(digests));
  }

  async matches({ vary, headers: storedHeaders, secretDigests }: Variant, { headers }: Request): Promise<boolean> {
    for (const name of readVary(vary)) {
      if (name === '*') return false;
      const value = headers.get(name) || '';
      const storedDigest = secretDigests?.[name];
      if (!storedDigest) {
        if (value !== (storedHeaders[name] ?? '')) return false;
        continue;
      }
      const [salt = '', expected] = storedDigest.split(' ');
      if (!value || !crypto.subtle || (await this.#digest(value, salt)) !== expected) return false;
    }
    return true;
  }

  /**
   * Whether a request may be answered from these stored resources. Resources that the user has changed have no variant,
   * and may answer any request.
   */
  async matchesAll(records: readonly unknown[], request: Request): Promise<boolean> {
    const variants = new Map<string, Variant>();
    for (const record of records) {
      const variant = getValue('metadata.variant', record);
      if (isVariant(variant)) variants.set(JSON.stringify(variant), variant);
    }
    const matches = await Promise.all([...variants.values()].map((variant) => this.matches(variant, request)));
    return matches.every(Boolean);
  }
}

/**
 * Returns the variant of a response's resources. Ignores the "Accept" header, since resources are always stored as JSON
 * or bytes, whatever type the request accepts.
 */
export function getResourceVariant({ vary, headers, secretDigests }: Variant): Variant | undefined {
  const names = readVary(vary).filter((name) => name !== 'accept');
  if (names.length === 0) return undefined;
  const relevantHeaders = Object.entries(headers).filter(([name]) => names.includes(name));
  return { vary: names.join(), headers: Object.fromEntries(relevantHeaders), secretDigests };
}

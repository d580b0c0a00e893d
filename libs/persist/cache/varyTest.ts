import { secrets } from '../http/records.ts';
import { toByteText } from '../store/byteData.ts';
import type { CacheEntryValue } from './cacheHandler.ts';

/** Returns the names of the headers that responses depend on. */
export const readVary = (vary: string | null | undefined): readonly string[] =>
  (vary ?? '')
    .split(',')
    .map((name) => name.trim().toLowerCase())
    .filter((name) => name !== '');

const encode = (text: string) => new TextEncoder().encode(text);

/** Slow on purpose, so that passwords can't be guessed. */
async function digest(text: string, salt: string): Promise<string> {
  const key = await crypto.subtle.importKey('raw', encode(text), 'PBKDF2', false, ['deriveBits']);
  const algorithm = { name: 'PBKDF2', hash: 'SHA-256', salt: encode(salt), iterations: 100_000 };
  return btoa(toByteText(await crypto.subtle.deriveBits(algorithm, key, 256)));
}

/** Checks whether a response was given to a similar request, and to the same user if it depends on the user. */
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
   * Returns digests, which are stored instead of a request's secrets. Pages without HTTPS can't create digests, so they
   * never find such a response.
   */
  async digestSecrets({ headers }: Request, response: Response): Promise<Readonly<Record<string, string>>> {
    const names = readVary(response.headers.get('vary')).filter((name) => secrets.includes(name) && headers.get(name));
    if (names.length === 0 || !crypto.subtle) return {};
    const digests = names.map(async (name) => {
      return [name, `${this.#salt} ${await this.#digest(headers.get(name) ?? '', this.#salt)}`] as const;
    });
    return Object.fromEntries(await Promise.all(digests));
  }

  async matchesHeaders(
    { requestData, responseData, secretDigests }: CacheEntryValue,
    { headers }: Request,
  ): Promise<boolean> {
    for (const name of readVary(responseData.headers.vary)) {
      if (name === '*') return false;
      const value = headers.get(name) || '';
      const storedDigest = secretDigests?.[name];
      if (!storedDigest) {
        if (value !== (requestData.headers[name] ?? '')) return false;
        continue;
      }
      const [salt = '', expected] = storedDigest.split(' ');
      if (!value || !crypto.subtle || (await this.#digest(value, salt)) !== expected) return false;
    }
    return true;
  }
}

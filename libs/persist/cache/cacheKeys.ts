/*
 * Builds the text keys under which responses are stored, and finds the stored keys that fit a
 * request. A key joins address, method and the request headers named by the response's Vary header
 * with "$". Matching splits the key again and compares the parts that the options don't ignore;
 * keys without "$" take a separate path.
 */
import { withoutFragment, withoutQuery } from '../http/marks.ts';
import { secrets } from '../http/records.ts';
import { readVary } from './varyTest.ts';

export interface MatchOptions {
  /** Compares URLs without their queries. */
  readonly ignoreSearch?: boolean;
  readonly ignoreMethod?: boolean;
  readonly ignoreVary?: boolean;
  /** True to neither read nor delete the resources that the body was split into. */
  readonly ignoreBody?: boolean;
}

/**
 * Because of ||, a header that is empty is treated like one that is missing. Building and matching
 * both use this, so the two sides agree.
 */
const headerOf = (request: Request, name: string) => request.headers.get(name) || 'undefined';

/** Returns a key such as "http://crm.test/accounts$GET$accept=application/json;". */
export function getCacheKey(request: Request, response: Response): string {
  // Secret headers stay out of the key, since it is stored as plain text. Keys therefore can't
  // tell apart responses that differ only in such a header, and callers have to compare those
  // separately.
  const names = readVary(response.headers.get('vary')).filter((name) => name !== '*' && !secrets.includes(name));
  // Sorting makes the key independent of the order in which the server lists the names.
  const headers = [...names].sort().map((name) => `${name}=${headerOf(request, name)};`);
  return [withoutFragment(request.url), request.method, headers.join('')].join('$');
}

function matchesHeaders(request: Request, part: string | undefined): boolean {
  if (!part) return true;
  // A complete part ends each header with ";", so a part without any was cut off or isn't a header
  // list.
  if (!part.includes(';')) return false;
  return part
    .split(';')
    .slice(0, -1)
    .every((pair) => {
      const [name = '', value] = pair.split('=');
      return headerOf(request, name) === value;
    });
}

/** Matches keys in an older format, without "$" and without ";" after a header. */
function matchesOlderKey(key: string, request: Request, url: string, options: MatchOptions): boolean {
  if (!key.startsWith(url)) return false;
  const afterUrl = key.slice(url.length);
  // The key belongs to a deeper path: for the address /accounts, the rest "/7GET" comes from
  // /accounts/7.
  if (options.ignoreSearch && afterUrl.startsWith('/')) return false;
  // When the query is ignored, it still stands between the address and the method and may contain
  // the method's text, so the last occurrence counts: "?q=1GET" gives 4. Otherwise the method has
  // to follow the address directly, at index 0.
  const index = options.ignoreSearch ? afterUrl.lastIndexOf(request.method) : afterUrl.indexOf(request.method);
  if (!options.ignoreMethod && (options.ignoreSearch ? index < 0 : index !== 0)) return false;
  if (options.ignoreVary) return true;
  const headers = index < 0 ? afterUrl : afterUrl.slice(index + request.method.length);
  if (!headers) return true;
  // The older format doesn't mark where a header's value ends, so this looks for the value that the request has.
  let remainingHeaders = headers;
  // With "accept=application/jsonx-user=7", the first pass removes "accept=application/json" if
  // the request has that value, and the second removes "x-user=7". Nothing remains, so the key
  // matches.
  while (remainingHeaders) {
    const nameEnd = remainingHeaders.indexOf('=');
    const value = nameEnd < 0 ? undefined : headerOf(request, remainingHeaders.slice(0, nameEnd));
    if (value === undefined || !remainingHeaders.startsWith(value, nameEnd + 1)) return false;
    remainingHeaders = remainingHeaders.slice(nameEnd + 1 + value.length);
    // A comma means that the stored value is a longer list which merely begins with the request's
    // value, such as "application/json,text".
    if (remainingHeaders.startsWith(',')) return false;
  }
  return true;
}

export function getMatchedCacheKeys(request: Request, options: MatchOptions, keys: readonly string[]): string[] {
  const { ignoreSearch, ignoreMethod, ignoreVary } = options;
  const toAddress = ignoreSearch ? withoutQuery : withoutFragment;
  const url = toAddress(request.url);
  return keys.filter((key) => {
    if (!key.includes('$')) return matchesOlderKey(key, request, url, options);
    const [address = '', method, headers] = key.split('$');
    // The stored address goes through the same function as the request's, so both lose their query
    // or neither does.
    if (toAddress(address) !== url) return false;
    return (ignoreMethod || method === request.method) && (ignoreVary || matchesHeaders(request, headers));
  });
}

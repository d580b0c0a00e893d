import { compressToEncodedURIComponent, decompressFromEncodedURIComponent } from 'lz-string';
import { Logger } from '../../kernel/logger.ts';

const PARAMETER = 'kx_Router=';
const MAX_PARAMETER_LENGTH = 1024;

/** Data that routers restore when the page's address is opened, by router name. */
export type BookmarkData = ReadonlyMap<string, unknown>;

/**
 * Returns the query parameter with the shorter of two encodings. The first character of its value identifies the
 * encoding.
 */
function encode(data: BookmarkData): string {
  const json = JSON.stringify(Object.fromEntries(data));
  const [plain, compressed] = [encodeURIComponent(json), compressToEncodedURIComponent(json)];
  const parameter = PARAMETER + (compressed.length <= plain.length ? `1${compressed}` : `0${plain}`);
  if (parameter.length > MAX_PARAMETER_LENGTH) throw new Error('Size of bookmarkable data is too big.');
  return parameter;
}

function decode(text: string): object {
  const [format, payload] = [text[0], text.slice(1)];
  try {
    if (format !== '0' && format !== '1') throw new Error(`The format "${format}" is unknown`);
    const json = format === '1' ? decompressFromEncodedURIComponent(payload) : decodeURIComponent(payload);
    return Object(JSON.parse(json));
  } catch (cause) {
    throw new Error('Error retrieving bookmarkable data. Format is invalid', { cause });
  }
}

/** Reads the data from a query that starts with "?". Throws if the data can't be decoded. */
export function readBookmark(query: string): BookmarkData {
  const parameter = query
    .slice(1)
    .split('&')
    .find((pair) => pair.startsWith(PARAMETER));
  if (parameter === undefined) return new Map();
  const data = new Map(Object.entries(decode(parameter.slice(PARAMETER.length))));
  Logger.info('Bookmarkable data: ');
  for (const [router, value] of data) Logger.info('   { router: %s, value: %s }', router, JSON.stringify(value));
  return data;
}

/** Returns the query with its bookmark data replaced. */
export function withBookmark(query: string, data: BookmarkData): string {
  const pairs = query.length > 1 ? query.slice(1).split('&') : [];
  const index = pairs.findIndex((pair) => pair.startsWith(PARAMETER));
  const parameter = data.size > 0 ? [encode(data)] : [];
  pairs.splice(index < 0 ? pairs.length : index, 1, ...parameter);
  return pairs.length > 0 ? `?${pairs.join('&')}` : '';
}

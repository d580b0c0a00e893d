import type { Json, JsonObject, Route } from '../route.ts';
import type { State } from '../state.ts';

const defaultLimit = 10;

const wordsOf = (text: string) =>
  text
    .toLowerCase()
    .split(/[\s,]+/)
    .filter(Boolean);

/** Those that have a word for the beginning of each of the text's words, and first those that begin with the text. */
function findAddresses(text: string, { resources }: State) {
  const wanted = wordsOf(text);
  const addresses = wanted.length > 0 ? (resources.get('mapAddresses')?.all ?? []) : [];
  const found = addresses.filter(({ fullAddress }) => {
    const words = wordsOf(String(fullAddress));
    return wanted.every((start) => words.some((word) => word.startsWith(start)));
  });
  // The town itself comes before others in the county of the same name.
  const beginsSo = ({ fullAddress }: JsonObject) =>
    String(fullAddress).toLowerCase().startsWith(text.trim().toLowerCase());
  return [...found.filter(beginsSo), ...found.filter((address) => !beginsSo(address))];
}

/** "latitude,longitude" as the coordinates of a map, which go east first. */
function toCandidate(position: Json | undefined) {
  const [y = 0, x = 0] = String(position).split(',').map(Number);
  return { x, y };
}

/** Another company's service, which tells callers apart by the first part of the path: addresses, and where they are. */
export const geocoder: readonly Route[] = [
  {
    method: 'GET',
    path: '/:access/geocoder/resources/gcsearch',
    open: true,
    answer({ query }, state) {
      const found = findAddresses(query.get('q') ?? '', state);
      const addresses = found.slice(0, Number(query.get('limit') ?? defaultLimit));
      return { status: 200, body: { addresses: addresses.map(({ fullAddress = '' }) => ({ fullAddress })) } };
    },
  },
  {
    method: 'GET',
    path: '/:access/geocoder/resources/geocode',
    open: true,
    answer({ query }, state) {
      const found = findAddresses(query.get('q') ?? '', state).slice(0, 1);
      return { status: 200, body: found.map(({ position }) => toCandidate(position)) };
    },
  },
];

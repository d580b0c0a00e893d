import type { Json, JsonObject, Route } from '../route.ts';
import type { State } from '../state.ts';

const defaultLimit = 10;

const wordsOf = (text: string) =>
  text
    .toLowerCase()
    .split(/[\s,]+/)
    .filter(Boolean);

/**
 * Returns the addresses that contain all words of the text. Words may be incomplete. Addresses that begin with the text
 * come first.
 */
function findAddresses(text: string, { resources }: State) {
  const searchedWords = wordsOf(text);
  const addresses = searchedWords.length > 0 ? (resources.get('mapAddresses')?.all ?? []) : [];
  const found = addresses.filter(({ fullAddress }) => {
    const words = wordsOf(String(fullAddress));
    return searchedWords.every((start) => words.some((word) => word.startsWith(start)));
  });
  // For "Limerick", the town comes before other places in County Limerick.
  const beginsWithText = ({ fullAddress }: JsonObject) =>
    String(fullAddress).toLowerCase().startsWith(text.trim().toLowerCase());
  return [...found.filter(beginsWithText), ...found.filter((address) => !beginsWithText(address))];
}

/** Converts "latitude,longitude" to the coordinates of a map, in which x is the longitude. */
function toCandidate(position: Json | undefined) {
  const [y = 0, x = 0] = String(position).split(',').map(Number);
  return { x, y };
}

/**
 * Simulates another company's service, which finds addresses and their positions. The first part of the path identifies
 * the caller.
 */
export const geocoder: readonly Route[] = [
  {
    method: 'GET',
    path: '/:access/geocoder/resources/gcsearch',
    isPublic: true,
    answer({ query }, state) {
      const found = findAddresses(query.get('q') ?? '', state);
      const addresses = found.slice(0, Number(query.get('limit') ?? defaultLimit));
      return { status: 200, body: { addresses: addresses.map(({ fullAddress = '' }) => ({ fullAddress })) } };
    },
  },
  {
    method: 'GET',
    path: '/:access/geocoder/resources/geocode',
    isPublic: true,
    answer({ query }, state) {
      const found = findAddresses(query.get('q') ?? '', state).slice(0, 1);
      return { status: 200, body: found.map(({ position }) => toCandidate(position)) };
    },
  },
];

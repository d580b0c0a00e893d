import type { Json, JsonObject, Route } from '../route.ts';
import type { State } from '../state.ts';
import { readMapTowns } from './mapTowns.ts';

const defaultLimit = 10;

const wordsOf = (text: string) =>
  text
    .toLowerCase()
    .split(/[\s,]+/)
    .filter(Boolean);

async function readAddresses(state: State): Promise<readonly JsonObject[]> {
  const known = state.resources.get('mapAddresses')?.all ?? [];
  state.mapTowns ??= state.site === undefined ? Promise.resolve([]) : readMapTowns(state.site, known);
  return [...known, ...(await state.mapTowns)];
}

/**
 * Returns the addresses that contain all words of the text. Words may be incomplete. Addresses that begin with the text
 * come first.
 */
async function findAddresses(text: string, state: State) {
  const searchedWords = wordsOf(text);
  const addresses = searchedWords.length > 0 ? await readAddresses(state) : [];
  const found = addresses.filter(({ fullAddress }) => {
    const words = wordsOf(String(fullAddress));
    return searchedWords.every((start) => words.some((word) => word.startsWith(start)));
  });
  // For "Limerick", the town comes before other places in County Limerick.
  const sought = text.trim().toLowerCase();
  const rankOf = ({ fullAddress }: JsonObject) => {
    const address = String(fullAddress).toLowerCase();
    if (address === sought) return 0;
    return address.startsWith(sought) ? 1 : 2;
  };
  return found.toSorted((one, other) => rankOf(one) - rankOf(other));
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
    async answer({ query }, state) {
      const found = await findAddresses(query.get('q') ?? '', state);
      const addresses = found.slice(0, Number(query.get('limit') ?? defaultLimit));
      return { status: 200, body: { addresses: addresses.map(({ fullAddress = '' }) => ({ fullAddress })) } };
    },
  },
  {
    method: 'GET',
    path: '/:access/geocoder/resources/geocode',
    isPublic: true,
    async answer({ query }, state) {
      const found = await findAddresses(query.get('q') ?? '', state);
      return { status: 200, body: found.slice(0, 1).map(({ position }) => toCandidate(position)) };
    },
  },
];

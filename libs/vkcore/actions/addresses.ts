import { ConnectionManagerFactory } from '../connection/connectionManager.ts';
import { requireServer } from '../data/remote/serverGuard.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { toRestQuery } from '../model/restQuery.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import type { FoundGeographies } from '../state/slices/address.ts';
import type { FunctionAction } from '../state/store.ts';
import { isChildCollection, type RecordValues } from '../util/values.ts';
import { readOnce } from './answers.ts';
import { phaseAt } from './phases.ts';

/** A search for places, to fill in an address. */
export interface AddressQuery {
  readonly countryCode: string;
  /** For example "CITY". */
  readonly geographyType: string;
  readonly searchText: string;
  /** Parts of the address that are already filled in. The search prefers places inside them. */
  readonly fieldValues?: Readonly<Record<string, unknown>>;
}

/** Maximum number of places to offer. The server's default is 25. */
const maxPlaces = 200;

/** Keeps only places inside the given parts of an address. Ignores a part that would leave no places. */
export function narrowPlaces(places: readonly RecordValues[], parts: AddressQuery['fieldValues'] = {}) {
  return Object.values(parts).reduce<readonly RecordValues[]>((remaining, part) => {
    if (!part) return remaining;
    const inside = remaining.filter(
      (place) =>
        place.GeographyValue !== part &&
        Object.entries(place).some(([name, value]) => /^GeographyLevel\d+Value$/.test(name) && value === part),
    );
    return inside.length > 0 ? inside : remaining;
  }, places);
}

async function findPlaces({
  countryCode,
  geographyType,
  searchText,
  fieldValues,
}: AddressQuery): Promise<FoundGeographies> {
  requireServer('addressGeographies');
  const condition = (operator: string, value: string) => ({ operator, value, conjunction: undefined });
  const conditions = new Map([
    ['CountryCode', condition('equals', countryCode)],
    ['GeographyType', condition('equals', geographyType)],
    ['GeographyValue', condition('startswith', searchText)],
  ]);
  const handler = (await ConnectionManagerFactory.getConnectionManager()).getRequestHandler();
  const query = new URLSearchParams({
    q: toRestQuery(conditions, new Map()),
    onlyData: 'true',
    limit: `${maxPlaces}`,
  });
  const { ok, status, data } = await handler.get(`${handler.getCrmRestApiUrl()}/addressGeographies?${query}`);
  if (!ok) throw new VKCoreError(VKCoreErrorCode.REMOTE_FETCH_FAILED, `No places were found: ${status}`);
  return { items: isChildCollection(data) ? narrowPlaces(data.items, fieldValues) : [] };
}

/**
 * Finds places whose names begin with a text. Resolves when they are in the state. Use the result instead of the state,
 * which contains only the latest search of all screens. Undefined if the search failed.
 */
export const fetchAddressGeographies =
  ({ addressQuery }: { readonly addressQuery: AddressQuery }): FunctionAction<Promise<FoundGeographies | undefined>> =>
  async (dispatch) => {
    let found: FoundGeographies | undefined;
    const read = async () => {
      found = await findPlaces(addressQuery);
      return found;
    };
    await dispatch(readOnce(phaseAt('ADDRESS_GEOGRAPHIES', {}), read));
    return found;
  };

export const resetAddressGeographies = () => ({ type: ActionTypes.ADDRESS_GEOGRAPHIES_RESET }) as const;

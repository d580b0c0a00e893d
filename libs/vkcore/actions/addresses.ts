import { ConnectionManagerFactory } from '../connection/connectionManager.ts';
import { refuseWithoutServer } from '../data/remote/serverGuard.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { toRestQuery } from '../model/restQuery.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import type { FunctionAction } from '../state/store.ts';
import { isChildCollection } from '../util/values.ts';
import { readOnce } from './answers.ts';
import { phaseAt } from './phases.ts';

/** A place that the user looks for while filling in an address. */
export interface AddressQuery {
  readonly countryCode: string;
  /** Such as "CITY". */
  readonly geographyType: string;
  readonly searchText: string;
}

async function findPlaces({ countryCode, geographyType, searchText }: AddressQuery) {
  refuseWithoutServer('addressGeographies');
  const condition = (operator: string, value: string) => ({ operator, value, conjunction: undefined });
  const conditions = new Map([
    ['CountryCode', condition('equals', countryCode)],
    ['GeographyType', condition('equals', geographyType)],
    ['GeographyValue', condition('startswith', searchText)],
  ]);
  const handler = (await ConnectionManagerFactory.getConnectionManager()).getRequestHandler();
  const query = new URLSearchParams({ q: toRestQuery(conditions, new Map()), onlyData: 'true' });
  const { ok, status, data } = await handler.get(`${handler.getCrmRestApiUrl()}/addressGeographies?${query}`);
  if (!ok) throw new VKCoreError(VKCoreErrorCode.REMOTE_FETCH_FAILED, `No places were found: ${status}`);
  return { items: isChildCollection(data) ? data.items : [] };
}

/** Finds places whose names begin with a text. Resolves when they are shown. */
export const fetchAddressGeographies = ({
  addressQuery,
}: {
  readonly addressQuery: AddressQuery;
}): FunctionAction<Promise<void>> => readOnce(phaseAt('ADDRESS_GEOGRAPHIES', {}), () => findPlaces(addressQuery));

export const resetAddressGeographies = () => ({ type: ActionTypes.ADDRESS_GEOGRAPHIES_RESET }) as const;

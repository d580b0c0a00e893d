/*
 * Fetches a list of values from the server, page by page, up to a maximum length. The first page
 * decides whether the call succeeds; a later failure only shortens the list and marks it as
 * partial. The result is an array that carries this mark and the ID of the first answer as extra
 * properties.
 */
import { currentConnection } from '../../connection/connection.ts';
import { replaceHostPort } from '../../connection/serviceAddresses.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { isIOS } from '../../device/device.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { loggedWithCode } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { getEcid } from '../../util/ecid.ts';
import { readListRange, toListPart } from '../remote/listRange.ts';
import { requireServer } from '../remote/serverGuard.ts';
import { throwInvalidAnswer } from '../remote/writes/answers.ts';
import { escapeAddress, toRequestAddress } from './listAddress.ts';
import type { ListItems } from './listItems.ts';

/** Maximum number of values to fetch. Users don't scroll through longer lists, and they'd take up memory on phones. */
const maxValues = 5000;

async function fetchPart(address: string, offset: number) {
  const handler = await getRequestHandler();
  // The address already has a query, because toRequestAddress adds a limit, so "&" is right here.
  const url = offset > 0 ? `${address}&offset=${offset}` : address;
  const { ok, status, data, headers } = await handler.fetchLovData(isIOS() ? escapeAddress(url) : url);
  if (!ok) throw new VKCoreError(VKCoreErrorCode.LOV_UNABLE_TO_FETCH_LOV_DATA, String(status));
  const part = toListPart(data, offset) ?? throwInvalidAnswer('it should list values');
  // A page without values ends the list, even if the server announces more.
  return { ...part, hasMore: part.count > 0 ? part.hasMore : false, ecid: getEcid(headers) };
}

/** Fetches all values of a list, page by page. If a further page fails twice, returns the values before it. */
export async function fetchList(url: string, onlyData: boolean): Promise<ListItems> {
  // Runs outside loggedWithCode, so its error isn't logged or given a code there.
  requireServer('fetchLov');
  const fetchPages = async () => {
    const address = replaceHostPort(toRequestAddress(url, onlyData), currentConnection());
    const properties: Pick<ListItems, 'ecid' | 'isPartial'> = {};
    const request = async (offset: number) => {
      const fetch = () => fetchPart(address, offset);
      // An error of the first page isn't caught here: without any values, there is nothing to
      // return.
      if (offset === 0) {
        const { ecid, ...first } = await fetch();
        properties.ecid = ecid;
        return first;
      }
      // The first catch repeats the request once. The second turns another failure into an empty
      // last page, so if the second page fails twice, the values of the first are returned.
      return fetch()
        .catch(fetch)
        .catch((error: unknown) => {
          VKCoreLogger.getLogger().error('Failed to fetch all of a list of values: ', error);
          properties.isPartial = true;
          return { items: [], count: 0, hasMore: false, limit: undefined };
        });
    };
    // No key attribute is known here, so the whole value as text is passed as its key.
    const { items } = await readListRange(request, 0, maxValues, (item) => JSON.stringify(item));
    // The properties are set on the array itself. Copies made with map or a spread lose them.
    return Object.assign(items, properties);
  };
  return loggedWithCode('Failed to fetch a list of values: ', VKCoreErrorCode.LOV_UNKNOWN_ERROR, fetchPages, '');
}

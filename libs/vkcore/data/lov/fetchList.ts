import { currentConnection } from '../../connection/connection.ts';
import { replaceHostPort } from '../../connection/serviceAddresses.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { isIOS } from '../../device/device.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { getEcid } from '../../util/ecid.ts';
import { isChildCollection } from '../../util/values.ts';
import { refuseWithoutServer } from '../remote/serverGuard.ts';
import { refuseAnswer } from '../remote/writes/answers.ts';
import { escapeAddress, toRequestAddress } from './listAddress.ts';
import type { ListItems } from './listItems.ts';

/** Nobody scrolls through longer lists, and phones should not hold them. */
const mostPages = 10;

async function fetchPage(address: string) {
  const handler = await getRequestHandler();
  const { ok, status, data, headers } = await handler.fetchLovData(isIOS() ? escapeAddress(address) : address);
  if (!ok) throw new VKCoreError(VKCoreErrorCode.LOV_UNABLE_TO_FETCH_LOV_DATA, String(status));
  if (!isChildCollection(data)) return refuseAnswer('it should list values');
  const { items, hasMore } = data;
  return { items: Object.assign(items, { ecid: getEcid(headers) }), hasMore: hasMore === true && items.length > 0 };
}

/**
 * All values of a list that the server has at an address. Servers hand out long lists in pages: when one fails for good, the
 * values before it serve better than none.
 */
export async function fetchList(url: string, onlyData: boolean): Promise<ListItems> {
  refuseWithoutServer('fetchLov');
  try {
    const address = replaceHostPort(toRequestAddress(url, onlyData), currentConnection());
    const { items, ...first } = await fetchPage(address);
    let { hasMore } = first;
    for (let page = 1; hasMore && page < mostPages; page++) {
      const askNext = () => fetchPage(`${address}&offset=${items.length}`);
      const next = await askNext()
        .catch(askNext)
        .catch((error: unknown) => VKCoreLogger.getLogger().error('A list of values ends early: ', error));
      if (!next) return Object.assign(items, { isPartial: true });
      items.push(...next.items);
      hasMore = next.hasMore;
    }
    return items;
  } catch (error) {
    VKCoreLogger.getLogger().error('A list of values could not be fetched: ', error);
    throw error instanceof VKCoreError ? error : new VKCoreError(VKCoreErrorCode.LOV_UNKNOWN_ERROR, '', error);
  }
}

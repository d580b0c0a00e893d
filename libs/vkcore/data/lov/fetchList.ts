import { currentConnection } from '../../connection/connection.ts';
import { replaceHostPort } from '../../connection/serviceAddresses.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { isIOS } from '../../device/device.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { getEcid } from '../../util/ecid.ts';
import { refuseWithoutServer } from '../remote/serverGuard.ts';
import { escapeAddress, toRequestAddress } from './listAddress.ts';
import { type ListItems, toItems } from './listItems.ts';

/** All values of a list that the server has at an address. */
export async function fetchList(url: string, onlyData: boolean): Promise<ListItems | undefined> {
  refuseWithoutServer('fetchLov');
  try {
    const address = replaceHostPort(toRequestAddress(url, onlyData), currentConnection());
    const handler = await getRequestHandler();
    const { ok, status, data, headers } = await handler.fetchLovData(isIOS() ? escapeAddress(address) : address);
    if (!ok) throw new VKCoreError(VKCoreErrorCode.LOV_UNABLE_TO_FETCH_LOV_DATA, String(status));
    const items = toItems(data);
    if (items) items.ecid = getEcid(headers);
    return items;
  } catch (error) {
    VKCoreLogger.getLogger().error('A list of values could not be fetched: ', error);
    throw error instanceof VKCoreError ? error : new VKCoreError(VKCoreErrorCode.LOV_UNKNOWN_ERROR, '', error);
  }
}

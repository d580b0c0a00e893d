import { Constants } from '../../constants/index.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { LOVDescrip } from '../../offline/descriptors/lovDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { type ListItems, toItems } from './listItems.ts';

/** A list as the device keeps it. Undefined when it was never fetched. */
export function readKeptList(url: string): Promise<LOVDescrip | undefined> {
  return withRecordsOr(undefined, async (manager) => {
    const { id } = await manager.findUrl(url);
    const list = id > 0 ? await manager.getLOV(id) : undefined;
    const items = toItems(list?.getData());
    return list && items && Object.assign(list, { data: items });
  });
}

/** Never fails: nobody waits for it. */
export async function keepList(url: string, items: ListItems | undefined): Promise<void> {
  const logger = VKCoreLogger.getLogger();
  try {
    if (!items || !(await isOfflineReadEnabled())) return;
    const manager = await PersistenceManager.getInstance();
    const urlId = await manager.getUrlId(url, Constants.OBJECT_TYPE_LOV);
    await manager.addLOV(Object.assign(new LOVDescrip(), { urlId, data: items }));
  } catch (error) {
    logger.error('A list of values could not be kept: ', error);
  }
}

import { Constants } from '../../constants/index.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { LOVDescrip } from '../../offline/descriptors/lovDescrip.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { type ListItems, toItems } from './listItems.ts';

/** Lists on their way into the database, by address. Who looks for one there waits: it would be fetched once more. */
class ListsToKeep {
  readonly byUrl = new Map<string, Promise<void>>();
}

/** A list as the device keeps it. Undefined when it was never fetched. */
export async function readKeptList(url: string): Promise<LOVDescrip | undefined> {
  await Runtime.current.getOfUser(ListsToKeep).byUrl.get(url);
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
  const lists = Runtime.current.getOfUser(ListsToKeep).byUrl;
  const keeping = writeList(url, items).catch((error: unknown) => {
    logger.error('A list of values could not be kept: ', error);
  });
  lists.set(url, keeping);
  await keeping;
  if (lists.get(url) === keeping) lists.delete(url);
}

async function writeList(url: string, items: ListItems | undefined): Promise<void> {
  if (!items || !(await isOfflineReadEnabled())) return;
  const manager = await PersistenceManager.getInstance();
  const urlId = await manager.getUrlId(url, Constants.OBJECT_TYPE_LOV);
  await manager.addLOV(Object.assign(new LOVDescrip(), { urlId, data: items }));
}

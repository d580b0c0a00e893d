import { Constants } from '../../constants/index.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { LOVDescrip } from '../../offline/descriptors/lovDescrip.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { type ListItems, toItems } from './listItems.ts';

/**
 * Lists that are being written to the database, which can be busy for seconds. Without these copies, they'd be fetched
 * again.
 */
class PendingLists {
  readonly byUrl = new Map<string, LOVDescrip>();
}

const getPendingLists = () => Runtime.current.getOfUser(PendingLists).byUrl;

/** Returns a stored list. Undefined if it was never fetched. */
export async function readStoredList(url: string): Promise<LOVDescrip | undefined> {
  const list = getPendingLists().get(url) ?? (await withRecordsOr(undefined, (manager) => findList(manager, url)));
  const items = toItems(list?.getData());
  return list && items && Object.assign(new LOVDescrip(), list, { data: [...items] });
}

async function findList(manager: PersistenceManager, url: string): Promise<LOVDescrip | undefined> {
  const { id } = await manager.findUrl(url);
  return id > 0 ? manager.getLOV(id) : undefined;
}

/** Stores a list. Never rejects, because callers don't wait for it. */
export async function storeList(url: string, items: ListItems | undefined): Promise<void> {
  if (!items) return;
  const [lists, logger] = [getPendingLists(), VKCoreLogger.getLogger()];
  const list = Object.assign(new LOVDescrip(), { timestamp: Date.now(), data: items });
  lists.set(url, list);
  const storing = withRecordsOr(undefined, async (manager) => {
    const urlId = await manager.getUrlId(url, Constants.OBJECT_TYPE_LOV);
    await manager.addLOV(Object.assign(new LOVDescrip(), { urlId, data: items }));
  });
  await storing.catch((error: unknown) => logger.error('Failed to store a list of values: ', error));
  if (lists.get(url) === list) lists.delete(url);
}

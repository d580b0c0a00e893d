import { offline, passTime, util } from 'vkcore';
import type { FormField } from '../../layout/layoutField.ts';
import { getRouteDefForPrimaryKey } from '../../navigation/routeDefHelper.ts';
import { isEmpty, type Values } from '../../templates/record.ts';
import { readRecord } from '../readRecord.ts';
import { toPairs } from '../relation.ts';
import type { ScreenVisit } from '../screenVisit.ts';

/** Maximum time to wait for the server, in milliseconds. */
const timeout = 5000;

/**
 * Stores the records to which a form refers on the device, if they are missing there. The company's scripts find only
 * stored records. Without them, they can't recognize the contact of another account, for example.
 */
export async function storeReferencedRecords(
  visit: ScreenVisit,
  fields: readonly FormField[],
  values: Values,
): Promise<void> {
  if (util.Utility.isOffline()) return;
  const manager = await offline.PersistenceManager.getInstance();
  if (!manager.isDBCreated()) return;
  const store = async ({ hasScripts, props: { targetEntity, fieldMapping } }: FormField) => {
    const [link] = toPairs(fieldMapping);
    const key = link && values[link.sourceKey];
    if (!hasScripts || !targetEntity || isEmpty(key) || util.Utility.isLocalPrimaryKey(key)) return;
    const { objectId } = await manager.getObject({ objectType: targetEntity, primaryKey: String(key) });
    if (objectId > 0) return;
    await readRecord(visit, getRouteDefForPrimaryKey(targetEntity, key, 'detail'), `${visit.stateId}-${targetEntity}`);
  };
  await Promise.race([Promise.allSettled(fields.map(store)), passTime.current(timeout, visit.ended)]);
}

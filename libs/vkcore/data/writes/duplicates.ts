import { RepeatedRequests } from '../../connection/exchange.ts';
import { records } from '../../constants/records.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { orElse } from '../../log/attempts.ts';
import { restChecked } from '../../log/restResponseCheck.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { passTime } from '../../runtime/wait.ts';
import { type ChangeTree, getConflictId, isChildChange } from '../../util/changes.ts';
import { isSameKey } from '../../util/keys.ts';
import { findSelfLinkFromRow } from '../../util/recordContext.ts';
import { findByValues } from './serverLookup.ts';

const { CONFLICT_ID } = records;

/** Milliseconds in which servers finish even slow requests. */
const slowRequestTime = 60_000;

/**
 * Saves records. If the server may have received them twice, deletes what it has created twice. With `isRepeated`, the
 * records were sent before, and the server may still be processing that request.
 */
export async function saveOnce(
  changes: readonly ChangeTree[],
  isRepeated: boolean,
  save: () => Promise<readonly Row[]>,
): Promise<readonly Row[]> {
  const runtime = Runtime.current;
  const requests = runtime.get(RepeatedRequests);
  const earlier = requests.count;
  const saved = await save();
  // Must not fail: the records are saved.
  const clean = () =>
    orElse('Failed to look for records that the server has created twice: ', undefined, () =>
      Promise.all(saved.map((row, index) => deleteDuplicates(row, changes[index] ?? {}))),
    );
  if (isRepeated || requests.count > earlier) await clean();
  const cleanLater = async () => {
    await passTime.current(slowRequestTime, runtime.ended);
    if (!runtime.ended.aborted) await clean();
  };
  if (isRepeated) void cleanLater();
  return saved;
}

async function deleteDuplicates(row: Row, changes: ChangeTree): Promise<void> {
  const { typeDefinition: type } = row.getDefinition();
  const id = getConflictId(changes);
  if (id) {
    const address = type.getAction('get', false)?.getEndpoint();
    const times = Object.keys(changes).filter((name) => type.attributes.get(name)?.type === 'datetime');
    if (address) await deleteOthers(address, type, new Map([[id, row.getPrimaryKeyValue()]]), times);
    return;
  }
  const link = findSelfLinkFromRow(row);
  for (const [name, change] of Object.entries(changes)) {
    const itemType = type.children.get(name);
    if (!isChildChange(change) || !itemType || !link) continue;
    const keys = change.children.flatMap((item): readonly (readonly [string, unknown])[] => {
      const itemId = item.type === 'created' ? getConflictId(item.changes) : undefined;
      return itemId ? [[itemId, row.localToRemoteKeyMap[String(item.primaryKey)]]] : [];
    });
    if (keys.length > 0) await deleteOthers(`${link}/child/${name}`, itemType, new Map(keys));
  }
}

/**
 * Deletes the records that have the conflict ID of a new one, but another key. `keys` has the new keys by this ID. `times`
 * are attributes in which duplicates don't differ, unlike the appointments that a server creates for a series.
 */
async function deleteOthers(
  address: string,
  type: ResourceTypeDefinition,
  keys: ReadonlyMap<string, unknown>,
  times: readonly string[] = [],
): Promise<void> {
  const fields = [type.primaryKey, CONFLICT_ID, ...times];
  const { items } = await findByValues(address, type, CONFLICT_ID, [...keys.keys()], fields, 3 * keys.size, undefined);
  const handler = await getRequestHandler();
  for (const [id, key] of keys) {
    const found = items.filter((item) => item[CONFLICT_ID] === id);
    const own = found.find((item) => isSameKey(item[type.primaryKey], key));
    const [other, ...further] = found.filter((item) => item !== own);
    const link = other && findSelfLinkFromRow({ currentValues: other });
    const isDuplicate = further.length === 0 && times.every((name) => own?.[name] === other?.[name]);
    if (own && link && isDuplicate) await restChecked(() => handler.delete(link))();
  }
}

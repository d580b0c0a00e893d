import { records } from '../../../constants/records.ts';
import { VKCoreError } from '../../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import { Row } from '../../../model/row.ts';
import { type ChangeTree, isChildChange } from '../../../util/changes.ts';
import { isChildCollection, type RecordValues } from '../../../util/values.ts';
import { isRecord } from './serverState.ts';

/** The record that the server made of the changes. It knows which key each item got that came along. */
export function toCreatedRow(row: Row, changes: ChangeTree, answer: unknown): Row {
  if (!isRecord(answer)) {
    throw new VKCoreError(VKCoreErrorCode.REMOTE_FETCH_FAILED, 'The server did not tell what became of a new record');
  }
  const created = new Row(row.getDefinition(), answer);
  for (const [name, change] of Object.entries(changes)) {
    const collection = answer[name];
    const keyName = row.getDefinition().typeDefinition.children.get(name)?.primaryKey ?? '';
    if (!isChildChange(change) || !isChildCollection(collection)) continue;
    const sent = change.children.filter((item) => item.type !== 'deleted');
    sent.forEach((item, place) => {
      const found = findCreated(collection.items, item.changes, place);
      if (found) created.localToRemoteKeyMap[String(item.primaryKey)] = found[keyName];
    });
  }
  return created;
}

/** By the id that the phone gave it, else by its place: servers keep the order of what they get. */
function findCreated(items: readonly RecordValues[], changes: ChangeTree, place: number): RecordValues | undefined {
  const id = changes[records.CONFLICT_ID];
  const value = id && 'value' in id ? id.value : undefined;
  return items.find((item) => value && item[records.CONFLICT_ID] === value) ?? items[place];
}

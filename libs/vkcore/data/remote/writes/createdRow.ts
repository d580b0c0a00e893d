import { records } from '../../../constants/records.ts';
import { Row } from '../../../model/row.ts';
import { type ChangeTree, isChildChange } from '../../../util/changes.ts';
import { isChildCollection, type RecordValues } from '../../../util/values.ts';
import { expectRecord, refuseAnswer } from './answers.ts';

/** The record that the server made of the changes. It knows which key each item got that came along. */
export function toCreatedRow(row: Row, changes: ChangeTree, given: unknown): Row {
  const answer = expectRecord(given, row.getDefinition().typeDefinition.primaryKey);
  const [sentId, id] = [idOf(changes), answer[records.CONFLICT_ID]];
  if (sentId && id && id !== sentId) refuseAnswer('it holds another new record');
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

function idOf(changes: ChangeTree): unknown {
  const id = changes[records.CONFLICT_ID];
  return id && 'value' in id ? id.value : undefined;
}

/** By the id that the phone gave it, else by its place: servers keep the order of what they get. */
function findCreated(items: readonly RecordValues[], changes: ChangeTree, place: number): RecordValues | undefined {
  const value = idOf(changes);
  return items.find((item) => value && item[records.CONFLICT_ID] === value) ?? items[place];
}

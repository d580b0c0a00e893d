import { records } from '../../../constants/records.ts';
import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';
import { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { type ChangeTree, isChildChange } from '../../../util/changes.ts';
import { isKey } from '../../../util/keys.ts';
import { findSelfLinkFromRow } from '../../../util/recordContext.ts';
import { isChildCollection, type RecordValues } from '../../../util/values.ts';
import { createSelfLink } from '../../manager/selfLinks.ts';
import { keepSent } from '../../writes/serverWrites.ts';
import { refuseAnswer } from './answers.ts';
import { isWebAddress } from './recordLinks.ts';
import { type RecordReader, refusePage } from './writtenRecord.ts';

/**
 * Returns the record that the server made of the changes, of which its answer may tell all, a part or nothing. It is the row
 * itself, still new, when the answer does not say which record that is.
 */
export async function readCreated(row: Row, changes: ChangeTree, answer: unknown, reader: RecordReader): Promise<Row> {
  refusePage(answer);
  if (!isObject(answer)) return row;
  refuseOther(answer, changes);
  const { typeDefinition: type } = row.getDefinition();
  const key = answer[type.primaryKey];
  const known = findSelfLinkFromRow({ getCurrentValues: () => answer });
  const href =
    known ?? (isKey(answer[type.alternateKey ?? type.primaryKey]) && createSelfLink(type, answer, 'href').href);
  if (!isWebAddress(href)) return row;
  const isWhole = Object.keys(changes).every((name) => name in answer || !type.attributes.get(name)?.getUpdatable());
  if (known && isKey(key) && isWhole) return toCreatedRow(row, changes, answer);

  const links = [{ rel: 'self', href }];
  try {
    const found = await reader.refetchObject(new Row(row.getDefinition(), { links }));
    const record = { links, ...found.getCurrentValues() };
    refuseOther(record, changes);
    return toCreatedRow(row, changes, record);
  } catch (error) {
    if (!isKey(key)) return keepSent(error);
    VKCoreLogger.getLogger().warn('A new record could not be read again: ', error);
    const own = Object.entries(row.getCurrentValues()).filter(([name]) => type.attributes.has(name));
    return toCreatedRow(row, changes, { ...Object.fromEntries(own), links, ...answer });
  }
}

/** The record of another write is somebody else's answer. */
function refuseOther(answer: RecordValues, changes: ChangeTree): void {
  const [sentId, id] = [idOf(changes), answer[records.CONFLICT_ID]];
  if (sentId && id && id !== sentId) refuseAnswer('it holds another new record');
}

/** The record knows which key each item got that came along. */
function toCreatedRow(row: Row, changes: ChangeTree, answer: RecordValues): Row {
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

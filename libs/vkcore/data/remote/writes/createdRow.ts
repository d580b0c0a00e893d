import { records } from '../../../constants/records.ts';
import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';
import { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { type ChangeTree, getConflictId, isChildChange } from '../../../util/changes.ts';
import { isKey } from '../../../util/keys.ts';
import { findSelfLinkFromRow } from '../../../util/recordContext.ts';
import { isChildCollection, type RecordValues } from '../../../util/values.ts';
import { createSelfLink } from '../../manager/selfLinks.ts';
import { throwInvalidAnswer } from './answers.ts';
import type { BatchedWrite } from './batchedWrites.ts';
import { createPayloadWithItems } from './payload.ts';
import { getAction, isWebAddress } from './recordLinks.ts';
import { type RecordReader, rejectWebPage } from './writtenRecord.ts';

/** Creates a record as part of a batch. */
export function createInBatch(row: Row, changes: ChangeTree, reader: RecordReader): BatchedWrite {
  let answer: RecordValues | undefined;
  return {
    async createParts() {
      const { typeDefinition: type } = row.getDefinition();
      const payload = await createPayloadWithItems(row, changes);
      const onCreated = (record: RecordValues) => {
        answer = record;
      };
      return [{ operation: 'create', url: getAction(type, 'create', false).getEndpoint(), payload, type, onCreated }];
    },
    finish: () => readCreated(row, changes, answer, reader),
  };
}

/**
 * Returns the record that the server has created. The server's answer may contain all of it, a part or nothing. If it
 * doesn't identify the record, returns the given row, which is still new.
 */
export async function readCreated(row: Row, changes: ChangeTree, answer: unknown, reader: RecordReader): Promise<Row> {
  rejectWebPage(answer);
  if (!isObject(answer)) return row;
  rejectOtherRecord(answer, changes);
  const { typeDefinition: type } = row.getDefinition();
  const key = answer[type.primaryKey];
  const selfLink = findSelfLinkFromRow({ currentValues: answer });
  const href =
    selfLink ?? (isKey(answer[type.alternateKey ?? type.primaryKey]) && createSelfLink(type, answer, 'href').href);
  if (!isWebAddress(href)) return row;
  const isWhole = Object.keys(changes).every((name) => name in answer || !type.attributes.get(name)?.getUpdatable());
  if (selfLink && isKey(key) && isWhole) return toCreatedRow(row, changes, answer);

  const links = [{ rel: 'self', href }];
  try {
    const found = await reader.refetchObject(new Row(row.getDefinition(), { links }));
    const record = { links, ...found.currentValues };
    rejectOtherRecord(record, changes);
    return toCreatedRow(row, changes, record);
  } catch (error) {
    VKCoreLogger.getLogger().warn('Failed to read a new record again: ', error);
    if (!isKey(key)) return row;
    const sentValues = Object.entries(row.currentValues).filter(([name]) => type.attributes.has(name));
    return toCreatedRow(row, changes, { ...Object.fromEntries(sentValues), links, ...answer });
  }
}

/** Rejects an answer that contains the record of another write. */
function rejectOtherRecord(answer: RecordValues, changes: ChangeTree): void {
  const [sentId, id] = [getConflictId(changes), answer[records.CONFLICT_ID]];
  if (sentId && id && id !== sentId) throwInvalidAnswer('it contains another new record');
}

/** Converts the answer to a row, and stores which key the server has given to each new item. */
function toCreatedRow(row: Row, changes: ChangeTree, answer: RecordValues): Row {
  const created = new Row(row.getDefinition(), answer);
  for (const [name, change] of Object.entries(changes)) {
    const collection = answer[name];
    const keyName = row.getDefinition().typeDefinition.children.get(name)?.primaryKey ?? '';
    if (!isChildChange(change) || !isChildCollection(collection)) continue;
    const sent = change.children.filter((item) => item.type !== 'deleted');
    sent.forEach((item, index) => {
      const found = findCreated(collection.items, item.changes, index);
      if (found) created.localToRemoteKeyMap[String(item.primaryKey)] = found[keyName];
    });
  }
  return created;
}

/** Finds a created item by the ID that the phone gave it, or by its index. Servers keep the order of new items. */
function findCreated(items: readonly RecordValues[], changes: ChangeTree, index: number): RecordValues | undefined {
  const value = getConflictId(changes);
  return items.find((item) => value && item[records.CONFLICT_ID] === value) ?? items[index];
}

import type { Row } from '../../../model/row.ts';
import { type ChangeTree, type ItemChange, isChildChange } from '../../../util/changes.ts';
import { isLocalPrimaryKey } from '../../../util/keys.ts';
import type { BatchPart } from './batch.ts';
import { createItemPayload, createPayload } from './payload.ts';
import { getItemLink, getSelfLink } from './recordLinks.ts';

const order = ['deleted', 'updated', 'created'] as const;

/** Returns the batch operations for the changes of an existing record: first its own attributes, then its items. */
export async function createUpdateParts(row: Row, changes: ChangeTree): Promise<readonly BatchPart[]> {
  const { typeDefinition: type } = row.getDefinition();
  const parts: BatchPart[] = [];
  const payload = await createPayload(row, changes, false);
  if (Object.keys(payload).length > 0) {
    parts.push({ operation: 'update', url: getSelfLink(row), payload, type });
  }
  for (const [name, change] of Object.entries(changes)) {
    if (!isChildChange(change)) continue;
    const items = order.flatMap((kind) => change.children.filter((item) => item.type === kind));
    const itemParts = await Promise.all(items.map((item) => createItemPart(row, name, item)));
    parts.push(...itemParts.flatMap((part) => part ?? []));
  }
  return parts;
}

/** Returns undefined if there is nothing to do. */
async function createItemPart(row: Row, childName: string, item: ItemChange): Promise<BatchPart | undefined> {
  const type = row.getDefinition().typeDefinition.children.get(childName);
  const key = item.primaryKey;
  if (!type) return undefined;
  if (item.type === 'deleted') {
    return isLocalPrimaryKey(key) ? undefined : { operation: 'delete', url: getItemLink(row, childName, key), type };
  }
  const payload = await createItemPayload(row, childName, item);
  if (item.type === 'created') {
    const onCreated: BatchPart['onCreated'] = (record) => row.substituteRemoteChildKey(childName, String(key), record);
    return { operation: 'create', url: `${getSelfLink(row)}/child/${childName}`, payload, type, onCreated };
  }
  if (Object.keys(payload).length === 0) return undefined;
  return { operation: 'update', url: getItemLink(row, childName, key), payload, type };
}

import { Constants } from '../../../constants/index.ts';
import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';
import type { Attribute } from '../../../model/attribute.ts';
import type { ResourceTypeDefinition } from '../../../model/resourceTypeDefinition.ts';
import type { Row } from '../../../model/row.ts';
import { getFilenameFromAttachmentFileLink, isAttachmentFileLink } from '../../../util/attachmentLinks.ts';
import { type ChangeTree, type ItemChange, isChildChange } from '../../../util/changes.ts';
import { isLocalPrimaryKey } from '../../../util/keys.ts';
import type { RecordValues } from '../../../util/values.ts';
import { getTempAttachmentData } from '../../attachments/uploadedFiles.ts';
import { type ItemReference, isEditable } from './editableFields.ts';

/** The record or child item that the changes belong to. */
interface Target {
  readonly row: Row;
  readonly type: ResourceTypeDefinition;
  readonly item?: ItemReference;
  /** True if the server doesn't have it yet. Then the only values to clear are the defaults that it would enter. */
  readonly isNew: boolean;
}

type WrittenItem = Exclude<ItemChange, { type: 'deleted' }>;

/** Returns the record's own attributes to write. Empty if none of the changes may be written. */
export function createPayload(row: Row, changes: ChangeTree, isNew = row.isNewRow()): Promise<RecordValues> {
  return collectValues(changes, { row, type: row.getDefinition().typeDefinition, isNew });
}

/** Returns the values of a new record, including a list for each collection of child items. */
export async function createPayloadWithItems(row: Row, changes: ChangeTree): Promise<RecordValues> {
  const payload = await createPayload(row, changes, true);
  for (const [name, change] of Object.entries(changes)) {
    if (!isChildChange(change)) continue;
    const items = change.children.filter((item) => item.type !== 'deleted');
    payload[name] = await Promise.all(items.map((item) => createItemPayload(row, name, item)));
  }
  return payload;
}

export async function createItemPayload(
  row: Row,
  childName: string,
  { type: kind, primaryKey, changes }: WrittenItem,
): Promise<RecordValues> {
  const type = row.getDefinition().typeDefinition.children.get(childName);
  if (!type) return {};
  return collectValues(changes, {
    row,
    type,
    item: { childName, key: primaryKey },
    isNew: row.isNewRow() || kind === 'created',
  });
}

async function collectValues(changes: ChangeTree, target: Target): Promise<RecordValues> {
  const payload: RecordValues = {};
  for (const [name, change] of Object.entries(changes)) {
    const attribute = target.type.attributes.get(name);
    if (!attribute || isChildChange(change) || !isEditable(attribute, target.row, target.item)) continue;
    const value = change.change === 'deleted' ? null : await toSentValue(change.value, attribute, target);
    const isAlreadyEmpty = value === null && target.isNew && attribute.initialValue === undefined;
    if (value !== undefined && !isAlreadyEmpty) payload[name] = value;
  }
  return payload;
}

/** Converts a value for the server. Returns undefined if the server must not get it. */
async function toSentValue(value: unknown, attribute: Attribute, { type }: Target): Promise<unknown> {
  if (attribute.name === type.primaryKey && isLocalPrimaryKey(value)) return undefined;
  if (attribute.getLov() && value === Constants.LOV_NO_CHOICE_VALUE) return null;
  // In other attributes, such a text was typed by the user.
  const takesFiles = attribute.type === 'attachment' || attribute.name === 'FileContents';
  return takesFiles && isAttachmentFileLink(value) ? readFile(getFilenameFromAttachmentFileLink(value)) : value;
}

/**
 * Reads a file's content. Returns undefined if the file no longer exists, so that the rest can be saved. If the file
 * can't be read now, the save fails and can be retried.
 */
async function readFile(name: string): Promise<string | undefined> {
  const content = await getTempAttachmentData(name);
  if (content !== null) return content;
  const message = `RDP _createBatchPayloadForChild Exception getting attachment data for file ${name}: `;
  VKCoreLogger.getLogger().error(message, 'there is no such file');
  return undefined;
}

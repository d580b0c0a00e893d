/*
 * Saves a record, or an item of one of its child collections, from plain pairs of names and
 * values. commit finds the row by its key or makes a new one, writes the formatted values to it
 * and passes it to commitRow. commitRow saves the row through CommitProcessor and describes the
 * outcome in the response type of its result. Child items are saved by committing the row that
 * owns them.
 */
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { toError } from '../../errors/toError.ts';
import { ScriptError, VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Row } from '../../model/row.ts';
import { CommitProcessor } from '../../scripting/events/commitProcessor.ts';
import { isSameKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { updateInChat } from '../context/savedRecords.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotResponseType, CommitResponseType } from '../contract/responseTypes.ts';
import { BotResponseTypes } from '../contract/vocabulary.ts';
import { formatData } from '../language/params.ts';
import { fetchDetailByPrimaryKey } from '../request/queries.ts';
import { onlyRow } from '../request/rows.ts';

const { BOT_COMMIT_ERROR, BOT_POSTBACK_INVALID_KEY, BOT_SCRIPT_OUTCOME_ERROR } = VKCoreErrorCode;

const invalidKey = (resource?: string) =>
  new ResourceError(BOT_POSTBACK_INVALID_KEY, 'Invalid resource or key', undefined, resource);

function commitFailure(error: unknown, resource: string): Error {
  VKCoreLogger.getLogger().error(`Error during commit resource :: ${resource}`, error);
  // Tested before VKCoreError, so that a script's failure gets its own code and keeps the script's
  // message. Other core errors pass through toError, and the rest get the general commit code.
  if (error instanceof ScriptError) {
    return new ResourceError(BOT_SCRIPT_OUTCOME_ERROR, error.message, error, resource);
  }
  if (error instanceof VKCoreError) return toError(error);
  return new ResourceError(BOT_COMMIT_ERROR, 'Error during commit', error, resource);
}

/** Saves a record like a form does, including its scripts. Sends nothing if there are no changes. */
export async function commitRow(row: Row, resource: string, child?: string): Promise<BotQueryResult> {
  const result = new BotQueryResult();
  result.resource = resource;
  result.child = child;
  // Read before saving, because the response reports what was changed by this commit.
  const changes = row.getChanges();
  if (Object.keys(changes).length === 0) {
    result.setRows(resource, new CollectionOfRows());
    result.responseType = new BotResponseType(BotResponseTypes.COMMIT_RESPONSE_NO_CHANGES);
    return result;
  }
  try {
    const saved = await CommitProcessor.getInstance().commitRow(resource, row);
    updateInChat(saved);
    const response = new CommitResponseType(BotResponseTypes.COMMIT_RESPONSE);
    response.changes = changes;
    result.responseType = response;
    // The result holds the row that CommitProcessor returned, not the one that was passed in.
    result.setRows(resource, onlyRow(saved));
    return result;
  } catch (error) {
    throw commitFailure(error, resource);
  }
}

/** Writes values to a new item of a child collection, or to the item with the given key. */
export function createOrUpdateChildRow(row: Row, child: string, childKey: unknown, values: RecordValues): void {
  const type = row.getDefinition().getTypeDefinition();
  const childType = type.children.get(child);
  const primaryKey = childType?.primaryKey ?? '';
  const count = row.getChildRowCount(child);
  const itemIndexes = [...Array(count).keys()];
  // A falsy key adds a new item, and addNewChildRow supplies its index. A given key is compared
  // with each existing item: with 3 items the indexes 0, 1 and 2 are tried. If none matches, the
  // index stays undefined and the call fails below instead of adding an item.
  const itemIndex = childKey
    ? itemIndexes.find((index) => isSameKey(row.getChildRow(child, index)?.[primaryKey], childKey))
    : row.addNewChildRow(child);
  const item = itemIndex === undefined ? undefined : row.getChildRow(child, itemIndex);
  if (!item) throw invalidKey(type.getResourceName());
  const isFile = type.getAttachmentTypeName() === child;
  for (const [name, value] of Object.entries(values)) {
    // The primary key and names that the child type doesn't know are skipped without an error.
    // FileContents is the exception: it's accepted for the attachment child even if it isn't an
    // attribute.
    const isField = name !== primaryKey && childType?.getAttribute(name) !== undefined;
    if (isField || (isFile && name === 'FileContents')) item[name] = formatData(childType, name, value);
  }
}

export interface Commit {
  readonly resource: string;
  readonly values: RecordValues;
  readonly key?: unknown;
  readonly child?: string | undefined;
  readonly childKey?: unknown;
}

async function findOrMakeRow(resource: string, key: unknown): Promise<Row> {
  // A key must lead to an existing record. Without a key, or with a falsy one, a new row of the
  // detail shape is made.
  if (key) {
    const found = (await fetchDetailByPrimaryKey(resource, key))?.rows[0];
    if (!found) throw invalidKey(resource);
    return found;
  }
  const shape = (await MetadataProvider.getInstance()).findShape(resource, 'detail');
  if (!shape) throw new ResourceError(BOT_COMMIT_ERROR, 'Invalid resource', undefined, resource);
  return new Row(shape, {}, true);
}

export async function commit({ resource, values, key, child, childKey }: Commit): Promise<BotQueryResult> {
  const row = await findOrMakeRow(resource, key);
  const type = row.getDefinition().getTypeDefinition();
  // The values belong to either the item or the record: with a child, the record's own fields
  // aren't touched here.
  if (child) createOrUpdateChildRow(row, child, childKey, values);
  else {
    for (const [name, value] of Object.entries(values)) {
      // Null and undefined leave a field as it is, while 0, false and an empty string are written.
      // Names that aren't attributes of the type are ignored.
      if (value !== undefined && value !== null && type.getAttribute(name))
        row.put(name, formatData(type, name, value));
    }
  }
  return commitRow(row, resource, child);
}

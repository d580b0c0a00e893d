import type { RequestHandler } from '../../../connection/requestHandler.ts';
import { RestError } from '../../../errors/restError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import type { ResourceTypeDefinition } from '../../../model/resourceTypeDefinition.ts';
import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { type ChangeTree, getItemChanges, type ItemChange, isChildChange } from '../../../util/changes.ts';
import { isSameKey } from '../../../util/keys.ts';
import { getEtag } from '../../../util/recordContext.ts';
import { isChildCollection, type RecordValues } from '../../../util/values.ts';
import { ConflictSet } from '../../updaters/conflicts.ts';
import { processChangeObject } from '../../updaters/processChangeObject.ts';
import { keepSent } from '../../writes/serverWrites.ts';
import { throwInvalidAnswer } from './answers.ts';
import { findByKey } from './presence.ts';
import { findItem, getSelfLink } from './recordLinks.ts';

export interface RecordReader {
  /** Reads the record from the server again. */
  refetchObject(row: Row): Promise<Row>;
}

/**
 * The server has confirmed a change, but doesn't have it. It may need more time, or a proxy may have answered in its
 * place. So this counts as a lost answer.
 */
export class ChangeNotAppliedError extends RestError {
  constructor() {
    super(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, 'The server accepted this change but didn’t save it.');
  }
}

/**
 * Throws if the answer to a write is a web page, whatever its content type. That can't come from the service. Any other
 * successful answer means that the service has done the write.
 */
export function rejectWebPage(answer: unknown): void {
  if (typeof answer === 'string' && /^\s*</.test(answer)) throwInvalidAnswer('it is a web page');
}

/**
 * Returns the record as it is on the server after an update. The server's answer may contain all of it, a part or
 * nothing.
 */
export async function readWritten(
  answer: unknown,
  row: Row,
  changes: ChangeTree,
  reader: RecordReader,
): Promise<RecordValues> {
  rejectWebPage(answer);
  const isReturned = isWhole(answer, row);
  row.wasReadAfterWrite = !isReturned;
  return isReturned ? answer : readChanged(row, changes, reader);
}

/**
 * Whether the answer contains the record with its new ETag. With the old one, the next write would look like a
 * conflict.
 */
function isWhole(answer: unknown, row: Row): answer is RecordValues {
  if (!isObject(answer)) return false;
  const isSame = isSameKey(answer[row.getDefinition().primaryKey], row.getPrimaryKeyValue());
  return isSame && (getEtag(answer) !== '' || row.getEtag() === '');
}

/**
 * Reads the record again, and throws if it doesn't have the changes. `handler` is required to check changes to child
 * items.
 */
export async function readChanged(
  row: Row,
  changes: ChangeTree,
  reader: RecordReader,
  handler?: RequestHandler,
): Promise<RecordValues> {
  const server = (await reader.refetchObject(row).catch(keepSent)).currentValues;
  const whole = await completeRecord(server, row, changes, handler).catch(keepSent);
  const { typeDefinition: type } = row.getDefinition();
  const verifiable = findVerifiableChanges(changes, whole, type);
  const versions = { known: row.getKnownStates(changes), server: whole, isConfirmed: true };
  const missingChanges = processChangeObject(verifiable, versions, type, new ConflictSet('', '', verifiable));
  // If an item still exists after its deletion, the server hasn't applied the change, whatever other users have
  // changed.
  const isDeletionMissing = getItemChanges(verifiable).some(({ type }) => type === 'deleted');
  if (isDeletionMissing || Object.keys(missingChanges).length > 0) throw new ChangeNotAppliedError();
  return server;
}

/**
 * Adds what is missing in the server's record to compare it with the changes: empty values, which some servers omit, and
 * changed items that are beyond the first page of their collection. `handler` is required for items.
 */
export async function completeRecord(
  server: RecordValues,
  row: Row,
  changes: ChangeTree,
  handler?: RequestHandler,
): Promise<RecordValues> {
  const omitted = Object.values(server).includes(null) ? [] : [...row.getDefinition().fields.keys()];
  const whole = { ...Object.fromEntries(omitted.map((name) => [name, null])), ...server };
  if (!handler) return whole;
  for (const [name, change] of Object.entries(changes)) {
    const [collection, type] = [server[name], row.getDefinition().typeDefinition.children.get(name)];
    if (!isChildChange(change) || !type || !isChildCollection(collection) || !collection.hasMore) continue;
    const isOnLaterPage = (item: ItemChange) =>
      item.type !== 'created' && !findItem(server, name, row.getDefinition().typeDefinition, item.primaryKey);
    const address = `${getSelfLink(row)}/child/${name}`;
    const found = await Promise.all(
      change.children.filter(isOnLaterPage).map(({ primaryKey }) => findByKey(address, type, primaryKey, handler)),
    );
    whole[name] = { ...collection, items: [...collection.items, ...found.flatMap((item) => item ?? [])] };
  }
  return whole;
}

/**
 * Returns the changes that can be checked in the server's record. New items can't, because they have different keys
 * there.
 */
function findVerifiableChanges(
  changes: ChangeTree,
  server: RecordValues,
  type: Pick<ResourceTypeDefinition, 'attributes' | 'children'> | undefined,
): ChangeTree {
  const returned: ChangeTree = {};
  for (const [name, change] of Object.entries(changes)) {
    if (!isChildChange(change)) {
      if (name in server && type?.attributes.get(name)?.getUpdatable()) returned[name] = change;
      continue;
    }
    const itemType = type?.children.get(name);
    const children = change.children.flatMap((item) => {
      const found = findItem(server, name, type, item.primaryKey);
      if (!found || item.type === 'created') return [];
      return item.type === 'deleted'
        ? item
        : { ...item, changes: findVerifiableChanges(item.changes, found, itemType) };
    });
    if (children.length > 0) returned[name] = { ...change, children };
  }
  return returned;
}

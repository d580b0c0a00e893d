import { RestError } from '../../../errors/restError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import type { ResourceTypeDefinition } from '../../../model/resourceTypeDefinition.ts';
import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { type ChangeTree, isChildChange } from '../../../util/changes.ts';
import { isSameKey } from '../../../util/keys.ts';
import { getEtag } from '../../../util/recordContext.ts';
import type { RecordValues } from '../../../util/values.ts';
import { ConflictSet } from '../../updaters/conflicts.ts';
import { processChangeObject } from '../../updaters/processChangeObject.ts';
import { keepSent } from '../../writes/serverWrites.ts';
import { refuseAnswer } from './answers.ts';
import { findItem } from './recordLinks.ts';

export interface RecordReader {
  /** The record as the server has it now. */
  refetchObject(row: Row): Promise<Row>;
}

/**
 * The server has confirmed a change and does not have it. It may need more time, or somebody else has answered in its place:
 * so this counts as a lost answer.
 */
export class WithoutEffectError extends RestError {
  constructor() {
    super(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, 'Your server has confirmed this change, but does not have it');
  }
}

/**
 * For the answer to a write: in whatever form it comes, a good one says that the server has done it. A page is not the
 * server's, also when it is called a document.
 */
export function refusePage(answer: unknown): void {
  if (typeof answer === 'string' && /^\s*</.test(answer)) refuseAnswer('it is a page');
}

/** Returns the record as the server has it after an update, of which its answer may tell all, a part or nothing. */
export async function readWritten(
  answer: unknown,
  row: Row,
  changes: ChangeTree,
  reader: RecordReader,
): Promise<RecordValues> {
  refusePage(answer);
  return isWhole(answer, row) ? answer : readChanged(row, changes, reader);
}

/** Without the new ETag, the next write would be taken for one that somebody else has overtaken. */
function isWhole(answer: unknown, row: Row): answer is RecordValues {
  if (!isObject(answer)) return false;
  const isSame = isSameKey(answer[row.getDefinition().primaryKey], row.getPrimaryKeyValue());
  return isSame && (getEtag(answer) !== '' || row.getEtag() === '');
}

/** Reads the record again. Fails when it is as it was before the changes. */
export async function readChanged(row: Row, changes: ChangeTree, reader: RecordReader): Promise<RecordValues> {
  const server = (await reader.refetchObject(row).catch(keepSent)).getCurrentValues();
  const { typeDefinition: type } = row.getDefinition();
  const told = findTold(changes, server, type);
  const versions = { base: row.getSnapshot() ?? {}, server };
  const left = processChangeObject(told, versions, type, new ConflictSet('', '', told));
  if (Object.keys(left).length > 0) throw new WithoutEffectError();
  return server;
}

/** The changes of which the server's record can tell whether they are done. New items have other keys there. */
function findTold(
  changes: ChangeTree,
  server: RecordValues,
  type: Pick<ResourceTypeDefinition, 'attributes' | 'children'> | undefined,
): ChangeTree {
  const told: ChangeTree = {};
  for (const [name, change] of Object.entries(changes)) {
    if (!isChildChange(change)) {
      if (name in server && type?.attributes.get(name)?.getUpdatable()) told[name] = change;
      continue;
    }
    const itemType = type?.children.get(name);
    const children = change.children.flatMap((item) => {
      const found = findItem(server, name, itemType?.primaryKey ?? '', item.primaryKey);
      if (!found || item.type === 'created') return [];
      return item.type === 'deleted' ? item : { ...item, changes: findTold(item.changes, found, itemType) };
    });
    if (children.length > 0) told[name] = { ...change, children };
  }
  return told;
}

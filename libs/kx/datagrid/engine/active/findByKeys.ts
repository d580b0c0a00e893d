import { equals } from '../../../kernel/keyUtils.ts';
import { Logger } from '../../../kernel/logger.ts';
import type { GridAxis, GridPlace } from '../../../providers/gridContract.ts';
import { DataProviderDataGridDataSource } from '../../sources/flatSource.ts';
import type { GridHost } from '../host.ts';

type FoundIndexes = GridPlace<number | undefined>;

export const isSet = <Value>(value: Value | null | undefined): value is Value => value !== null && value !== undefined;

export function findDrawnIndex({ cells }: GridHost, axis: GridAxis, key: unknown): number | undefined {
  if (!isSet(key)) return undefined;
  for (const cell of cells.all()) if (equals(cell.keys[axis], key)) return cell[axis];
  return undefined;
}

/**
 * Whether to ask the source for the indexes of keys that aren't drawn. Some sources have to read all rows one after
 * another for that.
 */
function canLookUpKeys({ source, read }: GridHost): boolean {
  if (read('scrollToKey') === 'always' || !(source instanceof DataProviderDataGridDataSource)) return true;
  return source.dataprovider.getCapability('fetchFirst')?.iterationSpeed === 'immediate';
}

/**
 * Finds the indexes of a row and a column by their keys, anywhere in the data. Undefined if the source would take too
 * long, or has failed.
 */
export async function findIndexes(
  host: GridHost,
  keys: Partial<GridPlace<unknown>>,
): Promise<FoundIndexes | undefined> {
  const drawn = {
    row: findDrawnIndex(host, 'row', keys.row),
    column: findDrawnIndex(host, 'column', keys.column),
  };
  const undrawnKeys = {
    row: drawn.row === undefined && isSet(keys.row) ? keys.row : null,
    column: drawn.column === undefined && isSet(keys.column) ? keys.column : null,
  };
  if ((undrawnKeys.row === null && undrawnKeys.column === null) || !host.source?.indexes) return drawn;
  const found = await lookUpIndexes(host, undrawnKeys);
  return found && { row: found.row ?? drawn.row, column: found.column ?? drawn.column };
}

/** Whether a row that the grid can't find still exists, for example on another page. */
export async function stillExists({ source }: GridHost, key: unknown): Promise<boolean> {
  if (!(source instanceof DataProviderDataGridDataSource)) return false;
  try {
    return await source.hasRow(key);
  } catch (reason) {
    Logger.error('Failed to look up a selected row of a grid:', reason);
    return true;
  }
}

/**
 * Asks the source even if the keys are drawn, since the drawn indexes may be outdated. Pass null to ignore an axis.
 * Undefined if the source would take too long, or has failed.
 */
export async function lookUpIndexes(host: GridHost, keys: GridPlace<unknown>): Promise<FoundIndexes | undefined> {
  const { source, tasks } = host;
  if (!canLookUpKeys(host)) return undefined;
  try {
    const found = await tasks.run('looking for a row', async () => source?.indexes?.(keys));
    const at = (axis: GridAxis) => (found && isSet(keys[axis]) && found[axis] >= 0 ? found[axis] : undefined);
    return { row: at('row'), column: at('column') };
  } catch (reason) {
    Logger.error('Failed to look up a row of a grid:', reason);
    return undefined;
  }
}

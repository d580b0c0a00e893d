import { runScripts } from '../../data/scripts.ts';
import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import type { FunctionAction } from '../../state/store.ts';
import { showFailure } from './failures.ts';
import { commitLoading, commitSuccess, rowError, rowLoading, rowSuccess } from './rowActions.ts';
import { runBeforeSave } from './scriptedSave.ts';

export interface NewChildRequest {
  readonly objectName: string;
  readonly row: Row;
  readonly context?: unknown;
}

/** Returns the index of the new item. Removes the item again if a script fails. */
async function addItem(key: string, request: NewChildRequest, childName: string): Promise<number> {
  const { row } = request;
  const resource = getResourceNameToUse(request.objectName);
  const index = row.addNewChildRow(childName);
  try {
    await runScripts.current({ key, event: 'onCreate', row, resource, child: { name: childName, index }, request });
    return index;
  } catch (error) {
    row.removeChildRow(childName, index);
    throw error;
  }
}

/** Adds an item with default values to a child collection, and runs the company's scripts on it. Never rejects. */
export const addNewChildRow =
  (key: string, request: NewChildRequest, childName: string): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    dispatch(rowLoading(key, true));
    try {
      const childIndex = await addItem(key, request, childName);
      dispatch({ ...rowSuccess(key, request.row), childIndex });
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to add a child item: ', error);
      dispatch(rowError(key, toError(error).message));
    }
  };

export interface ChildCommitRequest {
  readonly objectName: string;
  readonly childName: string;
  readonly childIndex: number;
}

/**
 * Applies an edited item to its record, unless the company's scripts reject it. This doesn't store or send anything:
 * the item is saved together with its record. Never rejects.
 */
export const commitChildRow =
  (key: string, request: ChildCommitRequest, row: Row): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const { objectName, childName, childIndex } = request;
    dispatch(commitLoading(key, true));
    try {
      const child = { name: childName, index: childIndex };
      await runBeforeSave({ key, row, resource: getResourceNameToUse(objectName), child, request });
      dispatch(commitSuccess(key, row));
    } catch (error) {
      dispatch(showFailure(key, '_commitChildRow action Error: ', error));
    }
  };

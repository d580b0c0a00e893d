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

/** Returns the new item's index. Where a script fails there is no new item. */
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

/** Adds an item with its defaults to a child collection of a record, as the company's scripts leave it. Never rejects. */
export const addNewChildRow =
  (key: string, request: NewChildRequest, childName: string): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    dispatch(rowLoading(key, true));
    try {
      const childIndex = await addItem(key, request, childName);
      dispatch({ ...rowSuccess(key, request.row), childIndex });
    } catch (error) {
      VKCoreLogger.getLogger().error('A child record could not be added: ', error);
      dispatch(rowError(key, toError(error).message));
    }
  };

export interface ChildCommitRequest {
  readonly objectName: string;
  readonly childName: string;
  readonly childIndex: number;
}

/**
 * Takes an edited item into its record, unless the company's scripts object. The record has yet to be saved, with all else
 * that the user changes in it: nothing is stored or sent here. Never rejects.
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

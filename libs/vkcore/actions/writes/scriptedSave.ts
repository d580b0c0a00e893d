import { DataManager } from '../../data/manager/dataManager.ts';
import { reportScriptFailure, runScripts, type ScriptEvent } from '../../data/scripts.ts';
import type { StoredListener } from '../../data/writes/sendRows.ts';
import type { SuggestionText } from '../../data/writes/suggestions.ts';
import { runAfterEarlierWrites } from '../../data/writes/writeOrder.ts';
import { ScriptError } from '../../errors/vkCoreError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { describeFailure } from './failures.ts';
import { saveCopies } from './saveCopies.ts';

type SaveEventDetails = Omit<ScriptEvent, 'event'>;

/** Runs the company's scripts before a save. They can stop it only by throwing a `ScriptError`. */
export async function runBeforeSave(
  eventDetails: SaveEventDetails,
  message = 'Error while running scripts for beforeSave',
): Promise<void> {
  try {
    await runScripts.current({ ...eventDetails, event: 'beforeSave' });
  } catch (error) {
    VKCoreLogger.getLogger().error(message, error);
    if (error instanceof ScriptError) throw error;
  }
}

/**
 * Runs the company's scripts after a save, and returns the record with their changes. Never rejects: the record is
 * saved, and an error would make the user enter it again. Script failures are reported separately.
 */
export async function runAfterSave(eventDetails: SaveEventDetails): Promise<Row> {
  VKCoreLogger.getLogger().info('Executing scripts on after save');
  try {
    return await runScripts.current({ ...eventDetails, event: 'afterSave' });
  } catch (error) {
    VKCoreLogger.getLogger().error('Error while running scripts for afterSave', error);
    const [reason] = describeFailure(error);
    reportScriptFailure.current(reason);
    return eventDetails.row;
  }
}

export interface SaveOptions {
  /**
   * True to read the record again after the save, because the server calculates values that its answer doesn't include.
   */
  readonly directRefresh?: boolean | undefined;
  /** A text of the record that the server should analyze. */
  readonly sendSuggestion?: SuggestionText | undefined;
}

interface SaveResult {
  /** The record to continue with. */
  readonly saved: Row;
  readonly wasNew: boolean;
  /** True if there was nothing left to save when it was the record's turn. */
  readonly wasUnchanged: boolean;
}

export const isUnsaved = (row: Row) => row.isNewRow() || Object.keys(row.getChanges()).length > 0;

/** Saves a record. Call `runBeforeSave` before it, and `runAfterSave` after it. */
export const saveRow = (
  row: Row,
  { directRefresh = false, sendSuggestion }: SaveOptions = {},
  onStored?: StoredListener,
): Promise<SaveResult> =>
  runAfterEarlierWrites([row], async () => {
    const [wasNew, wasUnchanged] = [row.isNewRow(), !isUnsaved(row)];
    const [saved = row] = await saveCopies([row], (copies) =>
      Promise.all(copies.map((copy) => new DataManager().commitRow(copy, directRefresh, sendSuggestion, onStored))),
    );
    return { saved, wasNew, wasUnchanged };
  });

/** Like `saveRow`, for several records together. */
export const saveRows = (rows: readonly Row[]): Promise<readonly Row[]> =>
  runAfterEarlierWrites(rows, () => saveCopies(rows, (copies) => new DataManager().commitRows(copies)));

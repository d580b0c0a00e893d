import { actions, type model, Runtime, state } from 'vkcore';
import { noteCustomerOf } from '../records/saving/customerUpdates.ts';

/** Where the result of a save is reported: the key in the store, and the screen's description of the record. */
export interface SaveOptions {
  readonly key: string;
  readonly request: actions.CommitRequest;
}

/** Changes a record. Returns the names of the changed fields and child collections. */
export type Change = () => readonly string[];

/**
 * Called with the key under which the device has stored the change. The key is undefined if the device can't store
 * changes.
 */
export type StoredListener = (key: string | undefined) => void;

class LastSaves {
  readonly byRow = new WeakMap<model.Row, Promise<boolean>>();
}

async function save(
  { key, request }: SaveOptions,
  row: model.Row,
  change: Change,
  onStored?: StoredListener,
): Promise<boolean> {
  const earlierChanges = new Set(Object.keys(row.getChanges()));
  const names = change();
  try {
    noteCustomerOf(await state.store.dispatch(actions.commitRow(key, request, row, onStored)));
    return true;
  } catch {
    // The company's scripts may have changed other fields.
    const otherNames = Object.keys(row.getChanges()).filter((name) => !earlierChanges.has(name));
    row.revert([...names, ...otherNames]);
    return false;
  }
}

/**
 * Changes a record, saves it, and returns whether that worked. If it didn't, the store contains the reason.
 * Reverts a refused change, since screens show this row, and its next save would include the change. For the same
 * reason, each change waits for the result of the previous one.
 * `onStored` is called when the device has stored the change, which may be before the server answers.
 */
export function saveChange(
  options: SaveOptions,
  row: model.Row,
  change: Change,
  onStored?: StoredListener,
): Promise<boolean> {
  const lastSaves = Runtime.current.get(LastSaves).byRow;
  const runSave = () => save(options, row, change, onStored);
  const saving = (lastSaves.get(row)?.then(runSave, runSave) ?? runSave()).finally(() => {
    if (lastSaves.get(row) === saving) lastSaves.delete(row);
  });
  lastSaves.set(row, saving);
  return saving;
}

export function saveValues(
  options: SaveOptions,
  row: model.Row,
  values: Readonly<Record<string, unknown>>,
  onStored?: StoredListener,
): Promise<boolean> {
  const change = () => {
    Object.assign(row.currentValues, values);
    return Object.keys(values);
  };
  return saveChange(options, row, change, onStored);
}

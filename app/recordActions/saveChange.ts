import { actions, type model, Runtime, state } from 'vkcore';

/** Where a save is told of: the key in the store, and what the screen says of the record. */
export interface SavePlace {
  readonly key: string;
  readonly request: actions.CommitRequest;
}

/** Changes a record, and names the fields and child collections that it has touched. */
export type Change = () => readonly string[];

/** Called with the key under which the device has the change. Undefined where it can't keep any. */
export type KeptListener = (key: string | undefined) => void;

class Saves {
  readonly lastOpen = new WeakMap<model.Row, Promise<boolean>>();
}

async function save(
  { key, request }: SavePlace,
  row: model.Row,
  change: Change,
  onKept?: KeptListener,
): Promise<boolean> {
  const names = change();
  try {
    await state.store.dispatch(actions.commitRow(key, request, row, onKept));
    return true;
  } catch {
    row.revert(names);
    return false;
  }
}

/**
 * Changes a record, saves it and returns whether that worked. Why it did not stands in the store. A refused change is taken
 * back: screens show this very row, and its next save would carry it along. For that reason too, a change is made only when
 * the one before it is settled. `onKept` is called when the device has the change, should the server take longer.
 */
export function saveChange(place: SavePlace, row: model.Row, change: Change, onKept?: KeptListener): Promise<boolean> {
  const { lastOpen } = Runtime.current.get(Saves);
  const begin = () => save(place, row, change, onKept);
  const saving = (lastOpen.get(row)?.then(begin, begin) ?? begin()).finally(() => {
    if (lastOpen.get(row) === saving) lastOpen.delete(row);
  });
  lastOpen.set(row, saving);
  return saving;
}

export function saveValues(
  place: SavePlace,
  row: model.Row,
  values: Readonly<Record<string, unknown>>,
  onKept?: KeptListener,
): Promise<boolean> {
  const change = () => {
    Object.assign(row.getCurrentValues(), values);
    return Object.keys(values);
  };
  return saveChange(place, row, change, onKept);
}

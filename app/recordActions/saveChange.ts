import { actions, type model, state } from 'vkcore';

/** Where a save is told of: the key in the store, and what the screen says of the record. */
export interface SavePlace {
  readonly key: string;
  readonly request: actions.CommitRequest;
}

/**
 * Saves a record whose named fields or child collections were just changed, and tells whether that worked. Why it did not
 * stands in the store. A refused change is taken back: screens show this very row, and its next save would carry it along.
 */
export async function saveChange(
  { key, request }: SavePlace,
  row: model.Row,
  names: readonly string[],
): Promise<boolean> {
  try {
    await state.store.dispatch(actions.commitRow(key, request, row));
    return true;
  } catch {
    const saved = row.getSnapshot() ?? {};
    for (const name of names) {
      if (Object.hasOwn(saved, name)) row.put(name, structuredClone(saved[name]));
      else delete row.getCurrentValues()[name];
    }
    return false;
  }
}

export function saveValues(
  place: SavePlace,
  row: model.Row,
  values: Readonly<Record<string, unknown>>,
): Promise<boolean> {
  Object.assign(row.getCurrentValues(), values);
  return saveChange(place, row, Object.keys(values));
}

import type { model } from 'vkcore';
import type { DraftScreen } from '../records/drafts/screenDraft.ts';
import { setInputStored } from '../records/drafts/unsavedScreens.ts';
import { saveChange } from './saveChange.ts';

/** The record of an item that is being saved: without the item, and with it. */
export type ItemSave = Pick<DraftScreen, 'opener' | 'written'>;

interface ItemOptions {
  readonly stateId: string;
  readonly objectName: string;
  readonly childName: string;
  /** Adds the item to the record, or changes it there. */
  write(): void;
  /** Called with `undefined` after the save. In the meantime, the screen's draft must contain the given records. */
  onSaving(save: ItemSave | undefined): void;
}

/**
 * Saves an item of a record, such as a note, from the screen on which the user has written it. Returns whether that
 * worked. Until the device or the server has the item, the user's input remains a draft.
 */
export async function saveItem(row: model.Row, options: ItemOptions): Promise<boolean> {
  const { stateId, objectName, childName, write, onSaving } = options;
  const change = () => {
    const opener = row.copy();
    write();
    onSaving({ opener, written: row });
    return [childName];
  };
  const handleStored = (storedKey: string | undefined) => setInputStored(stateId, storedKey !== undefined);
  const saving = saveChange({ key: `${stateId}-commit`, request: { objectName } }, row, change, handleStored);
  // Stores the latest input as a draft, since the app may end before the device has queued the item.
  setInputStored(stateId, false);
  const isSaved = await saving.finally(() => onSaving(undefined));
  setInputStored(stateId, isSaved);
  return isSaved;
}

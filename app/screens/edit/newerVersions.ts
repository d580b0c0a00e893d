import { type model, passTime, util } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/forms.ts';
import { getRouteDefForDetailRow } from '../../navigation/routeDefHelper.ts';
import {
  adaptTimes,
  dependsOnOtherValues,
  findChangedByOthers,
  takeOver,
} from '../../records/form/colleagueChanges.ts';
import { findEditedItems } from '../../records/form/editedItems.ts';
import type { RecordForm } from '../../records/form/recordForm.ts';
import { ReadOrder } from '../../records/readOrder.ts';
import { readNewerRecord } from '../../records/readRecord.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';

/** Maximum time that a save waits for the server's latest version of the record, in milliseconds. */
const versionTimeout = 5000;

type ReadVersion = () => Promise<model.Row | undefined>;

/** Reads the versions of a record that the server gets while the user edits it, and merges them into the form. */
export class NewerVersions {
  readonly #order = new ReadOrder();
  /**
   * True if the form edits an existing item by itself, not as part of its record's form. False after a return from a
   * picker, because the form no longer knows then which fields the user has edited, and could overwrite them.
   */
  readonly #isStoredItem: boolean;

  constructor(
    private readonly form: RecordForm,
    private readonly visit: ScreenVisit,
    /** Undefined if the form has the server's version. */
    private readNewer: ReadVersion | undefined,
  ) {
    this.#isStoredItem = form.options.childName !== undefined && readNewer !== undefined;
  }

  /**
   * Reads the server's version if the form doesn't have it yet, and shows it unless `isFixed` returns true. Returns
   * whether the form has changed. Without an answer, the next call tries again.
   */
  async load(isFixed: () => boolean): Promise<boolean> {
    const { form, visit, readNewer } = this;
    const newer = readNewer && !visit.isOver ? await this.#read(readNewer) : undefined;
    if (!newer) return false;
    this.readNewer = undefined;
    return !visit.isOver && !isFixed() && form.mergeNewer(newer);
  }

  /** Returns the version when the form can show it. Undefined if the form has a later one. */
  #read(read: ReadVersion): Promise<model.Row | undefined> {
    return this.#order.run(async () => {
      const version = await read();
      await this.form.settle();
      return version;
    });
  }

  /**
   * Merges the changes that other users have made to the edited items and times since the form was opened, and to
   * values on which the user's depend. Otherwise the save could combine their new price with a total that is based on
   * the old one, undo a move to another day, or give an amount another currency. Returns false if the user has to check
   * the result before saving it. `onTakenOver` is called after other values than the user's own have changed.
   */
  async mergeNewest(onTakenOver: () => void): Promise<boolean> {
    const { form } = this;
    const { childName } = form.options;
    const editedItems = childName || form.row.isNewRow() ? [] : findEditedItems(form.row);
    const needsNewest = editedItems.length > 0 || this.#isStoredItem || dependsOnOtherValues(form);
    const newer = needsNewest ? await this.#readNewest() : undefined;
    if (!newer) return true;
    const changedNames = findChangedByOthers(form, newer);
    if (childName) form.mergeNewer(newer);
    else for (const item of editedItems) form.mergeEditedItem(newer, item);
    await form.settle();
    if (changedNames.length > 0) {
      const labels = takeOver(form, newer, changedNames);
      onTakenOver();
      await form.settle();
      showMessage({ message: say('form.RELATED', labels.join(', ')), type: 'MESSAGE_TYPE_INFO' });
    }
    const isMoved = adaptTimes(form, newer);
    if (isMoved) showMessage({ message: say('form.MOVED'), type: 'MESSAGE_TYPE_INFO' });
    return !isMoved && changedNames.length === 0;
  }

  /** Returns undefined if the server doesn't answer soon, or if the user has left. */
  async #readNewest(): Promise<model.Row | undefined> {
    const { form, visit } = this;
    if (util.Utility.isOffline()) return undefined;
    const request = getRouteDefForDetailRow(form.options.request.objectName, form.row.currentValues, 'detail');
    const read = () => Promise.race([readNewerRecord(visit, request), passTime.current(versionTimeout, visit.ended)]);
    const newer = await this.#read(async () => (await read()) ?? undefined);
    return visit.isOver ? undefined : newer;
  }
}

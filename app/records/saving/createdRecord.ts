import { actions, log, model, state } from 'vkcore';
import { showRecordCreationToastBanner } from '../../dialogs/toastBannerHelper.ts';
import { HandOver } from '../../navigation/handOver.ts';
import { getRowStack } from '../../navigation/rowStack.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import type { Values } from '../../templates/record.ts';
import { Constants } from '../../vocabulary/index.ts';

/** What a form leaves for the screen that the user comes back to. */
export interface CreatedRecord {
  readonly objectName: string;
  readonly key: unknown;
  readonly recordTitle: string;
  /** Of an interaction. */
  readonly wrapUpFields?: Values;
}

export const createdRecord = new HandOver<CreatedRecord>(Constants.CREATED_RECORD_DETAILS);

/** Saves the wrap-up that belongs to an interaction which was just logged. */
export async function createWrapUp(stateId: string, { wrapUpFields = {} }: CreatedRecord): Promise<void> {
  const objectName = 'wrapUps';
  try {
    const request = { objectName, navigationRowStack: getRowStack() };
    const row = await state.store.dispatch(actions.fetchNewRow(`${stateId}-create`, request));
    Object.assign(row.getCurrentValues(), wrapUpFields);
    logGesture(model.UserActionType.EDIT_SAVE_ACTION, objectName);
    await state.store.dispatch(actions.commitRow(`${stateId}-commit`, { objectName }, row));
  } catch (error) {
    log.VKCoreLogger.getLogger().error('The wrap-up of an interaction was not saved: ', error);
  }
}

/** Takes what the form before has left, once: tells of a new record of the screen's type, and wraps an interaction up. */
export function receiveCreatedRecord(stateId: string, objectName: string): void {
  const created = createdRecord.take();
  if (created?.objectName === 'interactions') {
    const { interactionReferences: _ownToInteraction, ...wrapUpFields } = created.wrapUpFields ?? {};
    void createWrapUp(stateId, { ...created, wrapUpFields });
  }
  if (created?.objectName === objectName)
    void showRecordCreationToastBanner(created.recordTitle, objectName, created.key);
}

import { actions, log, model, state } from 'vkcore';
import { HandOver } from '../../navigation/handOver.ts';
import { getRowStack } from '../../navigation/rowStack.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import type { Values } from '../../templates/record.ts';
import { Constants } from '../../vocabulary/index.ts';
import { showRecordCreationToastBanner } from '../toastBannerHelper.ts';

/** Data that a form stores for the screen to which the user returns. */
export interface CreatedRecord {
  readonly objectName: string;
  readonly key: unknown;
  readonly recordTitle: string;
  /** Only set for interactions. */
  readonly wrapUpFields?: Values;
}

export const createdRecord = new HandOver<CreatedRecord>(Constants.CREATED_RECORD_DETAILS);

/** Saves the wrap-up of an interaction that was just logged. */
export async function createWrapUp(stateId: string, { wrapUpFields = {} }: CreatedRecord): Promise<void> {
  const objectName = 'wrapUps';
  try {
    const request = { objectName, navigationRowStack: getRowStack() };
    const row = await state.store.dispatch(actions.fetchNewRow(`${stateId}-create`, request));
    Object.assign(row.currentValues, wrapUpFields);
    logGesture(model.UserActionType.EDIT_SAVE_ACTION, objectName);
    await state.store.dispatch(actions.commitRow(`${stateId}-commit`, { objectName }, row));
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to save the wrap-up of an interaction: ', error);
  }
}

/**
 * Handles the record that the previous form has saved, if there is one. Announces it if it has the screen's type, and
 * saves the wrap-up of an interaction.
 */
export function receiveCreatedRecord(stateId: string, objectName: string): void {
  const created = createdRecord.take();
  if (created?.objectName === 'interactions') {
    const { interactionReferences: _ownToInteraction, ...wrapUpFields } = created.wrapUpFields ?? {};
    void createWrapUp(stateId, { ...created, wrapUpFields });
  }
  if (created?.objectName === objectName)
    void showRecordCreationToastBanner(created.recordTitle, objectName, created.key);
}

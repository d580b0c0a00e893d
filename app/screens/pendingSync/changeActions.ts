import { util } from 'vkcore';
import { say } from '../../i18n/pendingSync.ts';
import { findTranslation } from '../../i18n/translate.ts';
import type { MenuAction } from '../../kestrix-composites/kx-vkm/contextual-action-sheet/index.ts';
import { getCalledMethod } from '../../templates/pendingCalls.ts';
import { CANCEL_SYNC, RETRY_SYNC } from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import { isUndoing, type QueuedWrite, shorten } from './changeDetails.ts';
import type { ConflictingField } from './conflictingFields.ts';
import { areItemsDeleted, getConflictingValues, hasOtherValues, isDisputed, isOutdated } from './queuedConflict.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create, OFFLINE_TRANSACTION_TYPE_DELETE: deletion } = util.Constants;

export interface ChangeAction extends MenuAction {
  readonly name: 'edit' | typeof Constants.RETRY_SYNC | typeof Constants.CANCEL_SYNC;
  readonly seqNo: number;
}

/** Whether another user has deleted the record, so that the change can't be edited or sent anymore. */
const isRecordDeleted = ({ type, refusedStatus }: QueuedWrite) => type !== create && refusedStatus === 410;

/** Texts for changes that another user has made pointless, or that would delete theirs. */
const insistTexts = {
  save: { retry: 'conflict.SAVE', discard: 'conflict.LEAVE' },
  deletion: { retry: 'conflict.DELETE', discard: 'conflict.KEEP' },
} as const;

/** Names the values that an action keeps, since the menu covers those on the card. */
function keep(key: 'insistSync' | 'yieldSync', fields: readonly ConflictingField[]): string {
  const label = say(`labels.${key}`);
  const values = fields.flatMap((field) => {
    const value = key === 'insistSync' ? field.ownValue : field.otherValue;
    if (value === undefined) return [];
    const text = value || say('pendingSync.NO_VALUE');
    return fields.length === 1 ? text : `${field.label} ${text}`;
  });
  return values.length > 0 ? say('pendingSync.ITEM', label, shorten(values.join(', '))) : label;
}

export function actionsOf(write: QueuedWrite, conflictingFields: readonly ConflictingField[]): readonly ChangeAction[] {
  const { seqNo, transactionStatus, type, modifiedPayload, valuesWithoutType } = write;
  const discard: ChangeAction = { name: CANCEL_SYNC, seqNo, icon: 'close', label: say('labels.cancelSync') };
  if (transactionStatus === Constants.PTQTXN_CONFLICT) {
    // Deleted items can't be changed any more.
    if (areItemsDeleted(write)) {
      return [hasOtherValues(write) ? { ...discard, icon: 'sync', label: say('labels.syncOthers') } : discard];
    }
    const insist: ChangeAction = {
      name: RETRY_SYNC,
      seqNo,
      icon: 'sync',
      label: keep('insistSync', conflictingFields),
    };
    const method = getCalledMethod(write);
    // The server refuses all actions on a lead that has become an opportunity, and other statuses.
    const isRefused =
      getConflictingValues(write).StatusCode === 'CONVERTED' &&
      (method !== undefined || 'StatusCode' in Object(modifiedPayload));
    if (!isOutdated(write)) {
      const keepOther = { ...discard, label: keep('yieldSync', conflictingFields) };
      return isRefused ? [keepOther] : [insist, keepOther];
    }
    if (isRefused) return [discard];
    const action = method && findTranslation(`actions.${method}`);
    const label = action
      ? say('pendingSync.ACTION_ANYWAY', action)
      : say(method ? 'labels.retrySync' : 'conflict.SAVE');
    return [{ ...insist, label }, method ? discard : { ...discard, label: say('conflict.LEAVE') }];
  }
  // While the server is undoing a discarded change, there's nothing to decide.
  if (transactionStatus !== Constants.PTQTXN_FAILED) return isUndoing(write) ? [] : [discard];
  if (isRecordDeleted(write)) return [discard];
  const edit: ChangeAction = { name: 'edit', seqNo, icon: 'edit', label: say('labels.edit') };
  const texts = isDisputed(write) ? insistTexts[type === deletion ? 'deletion' : 'save'] : undefined;
  return [
    // There is no form while a deletion is pending, or after the company has removed the type.
    ...(type === deletion || valuesWithoutType ? [] : [edit]),
    { name: RETRY_SYNC, seqNo, icon: 'sync', label: say(texts?.retry ?? 'labels.retrySync') },
    texts ? { ...discard, label: say(texts.discard) } : discard,
  ];
}

import { actions, type Runtime } from 'vkcore';
import { showMessage } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/pendingSync.ts';
import { getParentRecordName } from '../navigation/recordFacts.ts';
import { findConflictingFields } from '../screens/pendingSync/conflictingFields.ts';

/**
 * Informs the user if the server has kept another user's values. Repeats what the user entered, because it isn't stored
 * anywhere else.
 */
export function reportOverruledChanges(runtime: Runtime): void {
  runtime.provide(actions.reportOverruled, (row, edits) => {
    const otherValues = row.getConflictValues() ?? {};
    const isDeletion = edits.change === 'delete';
    const fields = isDeletion ? [] : findConflictingFields(row, edits, otherValues);
    const texts = fields.map(({ label, ownValue }) =>
      say('conflict.KEPT_VALUE', label, ownValue || say('pendingSync.NO_VALUE')),
    );
    const reason = texts.join(' ') || say(isDeletion ? 'conflict.KEPT_RECORD' : 'conflict.KEPT_VALUES');
    const message = say('unsaved.OF_RECORD', getParentRecordName(row), reason);
    showMessage({ message, type: 'MESSAGE_TYPE_INFO', isToastBanner: true });
  });
}

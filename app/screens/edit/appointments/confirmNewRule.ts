import { type model, util } from 'vkcore';
import { showConfirm } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/recurrenceForm.ts';
import { FormattingService } from '../../../shell/formatting/formattingService.ts';
import { findDroppedAppointments } from '../../../templates/occurrences.ts';

/**
 * Asks before a save that makes the server delete appointments of a series, because its new rule leaves them out.
 * Returns whether to save.
 */
export async function confirmNewRule(row: model.Row, ended: AbortSignal): Promise<boolean> {
  // A new series has no appointments until the server creates them.
  const isSeries = row.getSnapshot()?.RecurRecType === 'S' && !util.Utility.isLocalPrimaryKey(row.getPrimaryKeyValue());
  const dropped = isSeries ? findDroppedAppointments(row) : undefined;
  if (!dropped) return true;
  const day = FormattingService.getInstance().formatDate(dropped.firstStart);
  return new Promise((resolve) => {
    showConfirm({
      title: say('newRule.TITLE'),
      message: say(dropped.areLast ? 'newRule.ALL_FROM' : 'newRule.SOME', day),
      items: [
        { id: 'keep', label: say('newRule.KEEP') },
        { id: 'delete', label: say('newRule.DELETE') },
      ],
      callback: (answer) => resolve(answer?.id === 'delete'),
      until: ended,
    });
  });
}

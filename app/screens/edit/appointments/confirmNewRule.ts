import { model, services, util } from 'vkcore';
import { showConfirm } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/recurrenceForm.ts';
import { FormattingService } from '../../../shell/formatting/formattingService.ts';
import { findDroppedAppointments, hasNewRule } from '../../../templates/droppedAppointments.ts';
import { listAppointments } from '../../../templates/occurrences.ts';
import type { Values } from '../../../templates/record.ts';

/** Returns the appointments of a series that are on the device. The user may have moved or deleted some. */
async function readAppointments(series: model.Row): Promise<readonly Values[]> {
  const { DATA_FETCH_SOURCE_LOCAL: source, LIST_VIEW: viewType, CHILD_FETCH_LIMIT: limit } = util.Constants;
  const value = String(series.getPrimaryKeyValue());
  const dynamicParams = [new model.QueryParam({ id: 'RecurSeriesId', operator: 'equals', value })];
  const request = { resource: 'appointments', viewType, source, queryNames: ['default'], dynamicParams };
  try {
    const { rows } = await new services.DataManager().fetchPage({ ...request, offset: 0, limit });
    return listAppointments(rows).map(({ currentValues }) => currentValues);
  } catch {
    // Another tab may have the database. The question then names dates of the rule.
    return [];
  }
}

/**
 * Asks before a save that makes the server delete appointments of a series, because its new rule leaves them out.
 * Returns whether to save.
 */
export async function confirmNewRule(row: model.Row, ended: AbortSignal): Promise<boolean> {
  // A new series has no appointments until the server creates them.
  const isSeries = row.getSnapshot()?.RecurRecType === 'S' && !util.Utility.isLocalPrimaryKey(row.getPrimaryKeyValue());
  const dropped = isSeries && hasNewRule(row) ? findDroppedAppointments(row, await readAppointments(row)) : undefined;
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

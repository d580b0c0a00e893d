import { translate } from '../i18n/translate.ts';
import { getFormattedItemValue } from './formatValue.ts';
import { writeCalmly } from './liveValue.ts';
import type { Values } from './record.ts';
import { fieldsOf, type TemplateItem } from './templateItem.ts';

const calls: ReadonlySet<string> = new Set(['callReports', 'callsToLog']);
const activities: ReadonlySet<string> = new Set(['appointments', ...calls]);

/**
 * A whole day is stored as that day's first and last second, whatever the zone: read without their zone, both stay on
 * that day. The record itself is left alone, or the day would count as changed by the user.
 */
export function readWholeDays(objectType: string, values: Values): Values {
  const { ActivityStartDate: from, ActivityEndDate: to } = values;
  if (!activities.has(objectType) || typeof from !== 'string' || typeof to !== 'string') return values;
  const [start, end] = [from.slice(0, 19), to.slice(0, 19)];
  const isWholeDay = start.endsWith('T00:00:00') && end === `${start.slice(0, 10)}T23:59:59`;
  return isWholeDay ? { ...values, AllDayFlag: true, ActivityStartDate: start, ActivityEndDate: end } : values;
}

/** Cards of calls have the day in one place and its hours in another. */
export function showCallDates(objectType: string, card: TemplateItem, values: Values): void {
  if (!calls.has(objectType)) return;
  const fields = fieldsOf(card);
  const start = fields.find(({ name }) => name === 'ActivityStartDate');
  const end = fields.find(({ name }) => name === 'ActivityEndDate');
  if (!start || !end) return;
  const hours = [values.ActivityStartDate, values.ActivityEndDate].map((moment) =>
    getFormattedItemValue('hour', moment),
  );
  const day = getFormattedItemValue('monthDateYearLong', values.ActivityStartDate);
  const time = values.AllDayFlag ? translate('appointment.ALL_DAY') : hours.join('-');
  for (const [field, text] of [
    [start, day],
    [end, time],
  ] as const) {
    field.value = writeCalmly(field.value, text);
    field.ariaLabel = writeCalmly(field.ariaLabel, text);
  }
}

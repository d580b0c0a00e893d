import { say } from '../../i18n/cards.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import type { FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import type { Values } from '../record.ts';
import { fieldsOf, type TemplateItem } from '../templateItem.ts';
import { getFormattedItemValue } from './formatValue.ts';
import { writeCalmly } from './liveValue.ts';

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

const dayOf = (moment: unknown) => String(getFormattedItemValue('monthDateYearLong', moment) ?? '');

const hoursOf = ({ ActivityStartDate, ActivityEndDate }: Values) =>
  [ActivityStartDate, ActivityEndDate].map((moment) => getFormattedItemValue('hour', moment)).join('-');

function write(field: LayoutField, text: string): void {
  field.value = writeCalmly(field.value, text);
  field.ariaLabel = writeCalmly(field.ariaLabel, text);
}

function describeDays({ AllDayFlag, ActivityStartDate, ActivityEndDate }: Values): string {
  const [first, last] = [dayOf(ActivityStartDate), dayOf(ActivityEndDate)];
  return AllDayFlag && first !== last ? say('appointment.MULTI_ALL_DAY_DATE', first, last) : first;
}

/** The head of an activity's page has its hours where the start stands, and the day in place of the end. */
export function updateFieldsInSummary(
  appointment: Values,
  [head]: readonly FieldSetTemplate[],
  objectName: string,
): void {
  if (!head || !activities.has(objectName)) return;
  const values = readWholeDays(objectName, appointment);
  const fields = fieldsOf(head);
  const start = fields.find(({ name }) => name === 'ActivityStartDate');
  const end = fields.find(({ name }) => name === 'ActivityEndDate');
  const wholeDay = objectName === 'appointments' ? 'appointment.ALL_DAY_APPOINTMENT' : 'appointment.ALL_DAY';
  // Without a place for the day, the start says both.
  if (start && end) write(start, values.AllDayFlag ? say(wholeDay) : hoursOf(values));
  if (end) write(end, describeDays(values));
}

/** Cards of calls have the day in one place and its hours in another. */
export function showCallDates(objectType: string, card: TemplateItem, values: Values): void {
  if (!calls.has(objectType)) return;
  const fields = fieldsOf(card);
  const start = fields.find(({ name }) => name === 'ActivityStartDate');
  const end = fields.find(({ name }) => name === 'ActivityEndDate');
  if (!start || !end) return;
  write(start, dayOf(values.ActivityStartDate));
  write(end, values.AllDayFlag ? say('appointment.ALL_DAY') : hoursOf(values));
}

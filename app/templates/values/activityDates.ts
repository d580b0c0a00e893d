import { util } from 'vkcore';
import { say } from '../../i18n/cards.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import type { FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { toLocalIso, toMoment } from '../../shell/formatting/moments.ts';
import type { Values } from '../record.ts';
import { fieldsOf, type TemplateItem } from '../templateItem.ts';
import { getFormattedItemValue } from './formatValue.ts';
import { writeRateLimited } from './liveValue.ts';

const calls: ReadonlySet<string> = new Set(['callReports', 'callsToLog']);
const activities: ReadonlySet<string> = new Set(['appointments', ...calls]);

/**
 * Returns the values of an activity, with `AllDayFlag` set if it lasts one or more whole days. Whole days are stored as
 * their first and last second, whatever the time zone, so both are read without a zone. The record itself must not
 * change, since that would count as the user's change.
 */
export function readWholeDays(objectType: string, values: Values): Values {
  const { ActivityStartDate: from, ActivityEndDate: to } = values;
  if (!activities.has(objectType) || typeof from !== 'string' || typeof to !== 'string') return values;
  const [start, end] = [from.slice(0, 19), to.slice(0, 19)];
  const isWholeDay = start.endsWith('T00:00:00') && end.endsWith('T23:59:59');
  return isWholeDay ? { ...values, AllDayFlag: true, ActivityStartDate: start, ActivityEndDate: end } : values;
}

const dayOf = (moment: unknown) => String(getFormattedItemValue('monthDateYearLong', moment) ?? '');

const hoursOf = ({ ActivityStartDate, ActivityEndDate }: Values) =>
  [ActivityStartDate, ActivityEndDate].map((moment) => getFormattedItemValue('hour', moment)).join('–');

function write(field: LayoutField, text: string): void {
  field.value = writeRateLimited(field.value, text);
  field.ariaLabel = writeRateLimited(field.ariaLabel, text);
}

/**
 * Whether an activity takes longer than 24 hours. Without dates, its start and end would look like times of the same
 * day.
 */
export function takesDays({ ActivityStartDate, ActivityEndDate }: Values): boolean {
  if (typeof ActivityStartDate !== 'string' || typeof ActivityEndDate !== 'string') return false;
  return util.getClockDuration(toMoment(ActivityStartDate), toMoment(ActivityEndDate)) > 86_400_000;
}

export function startsAtMidnight(start: unknown): boolean {
  return typeof start === 'string' && toLocalIso(toMoment(start)).slice(11, 16) === '00:00';
}

function describeDays(values: Values): string {
  const [first, last] = [dayOf(values.ActivityStartDate), dayOf(values.ActivityEndDate)];
  const hasManyDays = (values.AllDayFlag || takesDays(values)) && first !== last;
  return hasManyDays ? say('appointment.MULTI_ALL_DAY_DATE', first, last) : first;
}

/** Shows the times of an activity in the field for its start, and the day in the field for its end. */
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
  // If there is no field for the end, the start field keeps showing day and time.
  if (start && end) write(start, values.AllDayFlag ? say(wholeDay) : hoursOf(values));
  if (end) write(end, describeDays(values));
}

/** Shows the day and the times of a call in separate fields of its card, and only the day of an all-day appointment. */
export function showCardDates(objectType: string, card: TemplateItem, values: Values): void {
  if (!activities.has(objectType)) return;
  const fields = fieldsOf(card);
  const start = fields.find(({ name }) => name === 'ActivityStartDate');
  const end = fields.find(({ name }) => name === 'ActivityEndDate');
  if (!calls.has(objectType)) {
    if (start && values.AllDayFlag) write(start, String(getFormattedItemValue('date', values.ActivityStartDate) ?? ''));
    return;
  }
  if (!start || !end) return;
  write(start, dayOf(values.ActivityStartDate));
  write(end, values.AllDayFlag ? say('appointment.ALL_DAY') : hoursOf(values));
}

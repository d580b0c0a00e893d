import { say } from '../../../../i18n/activityStream.ts';
import { getTextLocale } from '../../../../i18n/textLocale.ts';
import { FormattingService } from '../../../../shell/formatting/formattingService.ts';
import { toMoment } from '../../../../shell/formatting/moments.ts';
import type { ActivityPanelFields } from './panelFields.ts';

/** Returns a text such as "Yesterday" or "3 Mar 2026". */
const toDay = (date: string) => FormattingService.getInstance().formatDateRelative(date);

/** "Yesterday", "today" and "tomorrow" are lowercase within a sentence. */
function toDayInSentence(date: string): string {
  const isNamed = Math.abs(FormattingService.getInstance().getNumberOfDays(date)) <= 1;
  return isNamed ? toDay(date).toLocaleLowerCase(getTextLocale()) : toDay(date);
}

/** Returns a text such as " 16:42". Empty for a date without a time, such as that of an all-day appointment. */
const toHour = (time: string) =>
  time.length > 'yyyy-mm-dd'.length ? ` ${FormattingService.getInstance().formatAppointmentHour(time)}` : '';

/** Returns a text such as "Yesterday 16:42". */
export const formatActivityTime = (time: string): string => (time ? `${toDay(time)}${toHour(time)}` : '');

export const isPastDue = ({ feedItemTitleDate: due }: ActivityPanelFields): boolean =>
  due ? FormattingService.getInstance().getNumberOfDays(due) > 0 : false;

/** Describes when a pending activity is due or starts. */
export function describePendingTime(fields: ActivityPanelFields, now = new Date()): string {
  const { feedItemTitleDate: due, feedItemTitleDateTime: start, feedItemIcon, feedItemTimestamp } = fields;
  if (due) return say('activityStream.DUE', toDayInSentence(due));
  // The timestamp is when the task was last changed. Users would take it for the deadline.
  if (feedItemIcon === 'task') return say('activityStream.NO_DUE_DATE');
  if (start && feedItemIcon === 'calendar' && toMoment(start) > now) {
    return say('activityStream.STARTS', `${toDayInSentence(start)}${toHour(start)}`);
  }
  return feedItemTimestamp;
}

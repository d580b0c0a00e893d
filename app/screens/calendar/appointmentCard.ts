import { unwrap } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import { say } from '../../i18n/calendar.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { getLastDay, toDay, toMoment } from '../../shell/formatting/moments.ts';
import type { ShownRecord } from '../../templates/record.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import { readWholeDays, startsAtMidnight } from '../../templates/values/activityDates.ts';

type TextKey = KeyOf<typeof say>;

/** An appointment, as shown on one of its days. */
export interface AppointmentCard {
  readonly id: string;
  /** Such as "2026-03-10". An appointment has a card for each of its days. */
  readonly day: string;
  readonly item: TemplateItem;
  /** Two lines of text, usually the start and the end. */
  readonly times: readonly [string, string];
  /** Says that the appointment is closed, or how the user answered the invitation. Undefined if they accepted it. */
  readonly answer: TextKey | undefined;
}

const closedStatuses: Readonly<Record<string, TextKey>> = {
  CANCELED: 'calendar.CANCELED',
  COMPLETE: 'calendar.COMPLETED',
};

const answers: Readonly<Record<string, TextKey>> = {
  NO_ACTION: 'calendar.NOT_ANSWERED',
  REJECT: 'calendar.DECLINED',
  TENTATIVELY_ACCEPT: 'calendar.ACCEPTED_TENTATIVELY',
};

export const readAnswer = (row: model.Row): TextKey | undefined =>
  closedStatuses[String(row.get('StatusCode'))] ?? answers[String(row.get('ResponseCode') ?? '')];

/** Returns when the appointment takes place on this day. It may start on an earlier day, and end on a later one. */
export function readTimes({ currentValues }: ShownRecord, day: string): readonly [string, string] {
  const { AllDayFlag, ActivityStartDate, ActivityEndDate } = readWholeDays('appointments', currentValues);
  const service = FormattingService.getInstance();
  const [start, end] = [ActivityStartDate, ActivityEndDate].map((value) =>
    typeof value === 'string' && value ? toMoment(value) : undefined,
  );
  const [firstDay, lastDay] = [start ? toDay(start) : day, end ? getLastDay(end) : day];
  // A new series is shown on the days of its later appointments, too.
  const startsEarlier = firstDay < day && lastDay >= day;
  const endsLater = lastDay > day;
  const lastsUntilMidnight = endsLater || (lastDay === day && startsAtMidnight(ActivityEndDate));
  if (AllDayFlag || (lastsUntilMidnight && (startsEarlier || startsAtMidnight(ActivityStartDate))))
    return [say('calendar.ALL_DAY'), ''];
  const [from, to] = [ActivityStartDate, ActivityEndDate].map((value) => service.formatAppointmentHour(value));
  if (startsEarlier) return [say('calendar.UNTIL'), to ?? ''];
  return [from ?? '', endsLater ? '' : (to ?? '')];
}

const textOf = (item: TemplateItem, ...places: readonly ('primaryItem' | 'secondaryItem' | 'footerItem')[]) =>
  places.map((place) => String(unwrap(item[place]?.value) ?? '')).find(Boolean) ?? '';

export const titleOf = ({ item }: AppointmentCard): string => textOf(item, 'primaryItem');

/** Returns the participants, or the location if there are none. */
export const subtitleOf = ({ item }: AppointmentCard): string => textOf(item, 'secondaryItem', 'footerItem');

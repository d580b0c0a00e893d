import type { CalendarNode, DayKey } from '../../data/localeElements.ts';
import { getTimeStringFromOffset } from '../../iso/isoDate.ts';
import { padZeros } from '../../text/digits.ts';
import { dateTimeFormatter } from '../formatters.ts';
import { type PatternField, widthOf } from './dateTimePatternTables.ts';

/** A moment, as a clock in a time zone shows it. */
export interface ShownMoment {
  /** Wall time, as if it were UTC. */
  readonly date: Date;
  readonly instant: number;
  readonly timeZone: string;
  /** Minutes east of UTC. */
  readonly offset: number;
}

const dayKeys: readonly DayKey[] = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'];

function hourOf(hour: number, letter: string | undefined): number {
  switch (letter) {
    case 'h':
      return hour % 12 || 12;
    case 'K':
      return hour % 12;
    case 'k':
      return hour || 24;
    default:
      return hour;
  }
}

/** Returns the text of a field, with Latin digits and the names of the calendar. */
export function writeField({ kind, run, options }: PatternField, moment: ShownMoment, names: CalendarNode): string {
  const { date, offset } = moment;
  const padded = (value: number) => padZeros(value, run.length);
  switch (kind) {
    case 'era':
      return names.eras.eraAbbr[date.getUTCFullYear() > 0 ? 1 : 0];
    case 'year':
      return padded(run === 'yy' ? date.getUTCFullYear() % 100 : date.getUTCFullYear());
    case 'month':
      return padded(date.getUTCMonth() + 1);
    case 'monthName':
      return names.months[run.startsWith('L') ? 'stand-alone' : 'format'][widthOf(run)][date.getUTCMonth() + 1] ?? '';
    case 'day':
      return padded(date.getUTCDate());
    case 'weekday': {
      const context = run.startsWith('c') ? 'stand-alone' : 'format';
      return names.days[context][widthOf(run)][dayKeys[date.getUTCDay()] ?? 'sun'];
    }
    case 'dayPeriod':
      return names.dayPeriods.format.wide[date.getUTCHours() < 12 ? 'am' : 'pm'];
    case 'hour':
      return padded(hourOf(date.getUTCHours(), run[0]));
    case 'minute':
      return padded(date.getUTCMinutes());
    case 'second':
      return padded(date.getUTCSeconds());
    case 'fraction':
      return padZeros(date.getUTCMilliseconds(), 3).slice(0, run.length);
    case 'zoneName': {
      const parts = dateTimeFormatter(names.locale, { ...options, timeZone: moment.timeZone }).formatToParts(
        moment.instant,
      );
      return parts.find(({ type }) => type === 'timeZoneName')?.value ?? '';
    }
    case 'zoneId':
      return moment.timeZone;
    case 'tzhm':
      return offset === 0 ? 'Z' : getTimeStringFromOffset('', offset, false, true).replace(':', '');
    case 'tzhsepm':
      return offset === 0 ? 'Z' : getTimeStringFromOffset('', offset, false, true);
    case 'tzh':
      // This field only has hours, but half hours are still written. Without them, the text would mean another moment.
      return offset === 0 ? 'Z' : getTimeStringFromOffset('', offset, false, false);
  }
}

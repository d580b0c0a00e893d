import type { CalendarNode } from './data/localeElements.ts';
import { calendarOf } from './data/mainNode.ts';
import { LocaleData } from './localeData.ts';

/** Returns the names that a calendar has in a locale. `calendar` is a name from `Intl`, such as "gregory". */
export function getCalendar(locale: string, calendar: string): CalendarNode {
  return calendarOf(LocaleData.__getBundle(locale), calendar);
}

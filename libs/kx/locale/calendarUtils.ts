import type { CalendarNode } from './data/localeElements.ts';
import { calendarOf } from './data/mainNode.ts';
import { LocaleData } from './localeData.ts';

/** The names that a calendar has in a locale. `calendar` is a name such as "gregory", which `Intl` resolves to. */
export function getCalendar(locale: string, calendar: string): CalendarNode {
  return calendarOf(LocaleData.__getBundle(locale), calendar);
}

import type { CalendarNode, LocaleElements, LocaleNode } from './localeElements.ts';

function mainEntry({ main }: LocaleElements): readonly [string, LocaleNode] {
  const [entry] = Object.entries(main);
  if (!entry) throw new Error('The locale bundle contains no locale.');
  return entry;
}

/** Returns the data of a bundle's locale, such as `numbers` and `units`. */
export function getLocaleElementsMainNode(bundle: LocaleElements): LocaleNode {
  return mainEntry(bundle)[1];
}

/** Returns the language tag of a bundle's locale. */
export function getLocaleElementsMainNodeKey(bundle: LocaleElements): string {
  return mainEntry(bundle)[0];
}

/** Returns the data of a calendar. `calendar` is a name from `Intl`, such as "gregory". */
export function calendarOf(bundle: LocaleElements, calendar: string): CalendarNode {
  const node = getLocaleElementsMainNode(bundle).dates.calendars[calendar];
  if (!node) throw new RangeError(`The locale bundle has no calendar "${calendar}".`);
  return node;
}

import type { CalendarNode, LocaleElements, LocaleNode } from './localeElements.ts';

function mainEntry({ main }: LocaleElements): readonly [string, LocaleNode] {
  const [entry] = Object.entries(main);
  if (!entry) throw new Error('The locale bundle holds no locale.');
  return entry;
}

/** The data of a bundle's locale, with its `numbers` and `units`. */
export function getLocaleElementsMainNode(bundle: LocaleElements): LocaleNode {
  return mainEntry(bundle)[1];
}

/** The language tag of a bundle's locale. */
export function getLocaleElementsMainNodeKey(bundle: LocaleElements): string {
  return mainEntry(bundle)[0];
}

/** Calendars have the names that `Intl` gives them, such as "gregory". */
export function calendarOf(bundle: LocaleElements, calendar: string): CalendarNode {
  const node = getLocaleElementsMainNode(bundle).dates.calendars[calendar];
  if (!node) throw new RangeError(`The locale bundle has no calendar "${calendar}".`);
  return node;
}

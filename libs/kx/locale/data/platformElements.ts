import { calendarData } from './calendarData.ts';
import { languageTag } from './languageTag.ts';
import { lazyTable, once } from './lazy.ts';
import type { LocaleElements } from './localeElements.ts';
import { numberData } from './numberData.ts';
import { supplementalData } from './supplementalData.ts';
import { unitPatterns } from './unitPatterns.ts';

const made = new Map<string, LocaleElements>();

/** What the device itself knows of a locale, so that nothing need be loaded and text and data never disagree. */
export function platformElements(locale: string): LocaleElements {
  const tag = languageTag(locale);
  const known = made.get(tag);
  if (known) return known;
  const numbers = once(() => numberData(tag));
  const units = once(() => ({ narrow: unitPatterns(tag) }));
  const calendars = lazyTable(Intl.supportedValuesOf('calendar'), (calendar) => calendarData(tag, calendar));
  const supplemental = once(() => supplementalData(tag));
  const elements: LocaleElements = {
    main: {
      [tag]: {
        get numbers() {
          return numbers();
        },
        get units() {
          return units();
        },
        dates: { calendars },
      },
    },
    get supplemental() {
      return supplemental();
    },
  };
  made.set(tag, elements);
  return elements;
}

/*
 * Builds the locale data of one language tag from what `Intl` reports, and shares it between
 * calls. A locale is first turned into a tag, and the map at module level holds one object for
 * each tag, so later calls return the same object. Numbers, units and supplemental data sit behind
 * getters, so their functions are called when a property is read, not when the object is made.
 */
import { calendarData } from './calendarData.ts';
import { languageTag } from './languageTag.ts';
import { lazyTable, once } from './lazy.ts';
import type { LocaleElements, SupplementalData } from './localeElements.ts';
import { numberData } from './numberData.ts';
import { unitPatterns } from './unitPatterns.ts';
import { type Week, weekOf } from './weeks.ts';

/** The week data contains only the world and the locale's own region. */
function supplementalData(locale: string): SupplementalData {
  // `maximize` adds the likely region, so "en" gives "US". Without a region, the world code is
  // used.
  const region = new Intl.Locale(locale).maximize().region ?? '001';
  // The result counts from 0 for Sunday: 7 % 7 is 0, while Monday stays 1.
  const byRegion = (day: keyof Week) => ({ '001': weekOf('001')[day] % 7, [region]: weekOf(region)[day] % 7 });
  return {
    weekData: {
      firstDay: byRegion('firstDay'),
      weekendStart: byRegion('weekendStart'),
      weekendEnd: byRegion('weekendEnd'),
    },
    defaultRegion: { [locale]: region },
    currencyData: {
      fractions: lazyTable(Intl.supportedValuesOf('currency'), (currency) => {
        const { maximumFractionDigits } = new Intl.NumberFormat('en', {
          style: 'currency',
          currency,
        }).resolvedOptions();
        // Two digits give no entry. The yen has none, so it gets "0".
        return maximumFractionDigits === 2 ? undefined : { _digits: String(maximumFractionDigits) };
      }),
    },
  };
}

const cache = new Map<string, LocaleElements>();

/**
 * Returns the locale data of the device itself. It needs no download, and always matches the texts that `Intl` formats.
 */
export function platformElements(locale: string): LocaleElements {
  const tag = languageTag(locale);
  const known = cache.get(tag);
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
  cache.set(tag, elements);
  return elements;
}

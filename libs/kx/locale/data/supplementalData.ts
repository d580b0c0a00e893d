/*
 * Derives week data, the default region and currency digits for one locale, from the table of
 * weeks and from `Intl`. The region found first is the key to the rest.
 */
import { lazyTable } from './lazy.ts';
import type { SupplementalData } from './localeElements.ts';
import { type Week, weekOf } from './weeks.ts';

/** The week data hold the world and the locale's own region. */
export function supplementalData(locale: string): SupplementalData {
  const region = new Intl.Locale(locale).maximize().region ?? '001';
  // If the region is "001" itself, both keys coincide and hold equal values. Sunday changes from 7
  // to 0.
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
        // Only currencies that deviate from two digits get an entry, with the number as text.
        return maximumFractionDigits === 2 ? undefined : { _digits: String(maximumFractionDigits) };
      }),
    },
  };
}

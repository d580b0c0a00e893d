import { lazyTable } from './lazy.ts';
import type { SupplementalData } from './localeElements.ts';

/** Days from 1 for Monday to 7 for Sunday. */
interface WeekInfo {
  readonly firstDay: number;
  readonly weekend: readonly number[];
}

/** A method in newer engines, a member in older ones. */
interface WeekLocale extends Intl.Locale {
  getWeekInfo?(): WeekInfo;
  readonly weekInfo?: WeekInfo;
}

function weekOf(region: string): WeekInfo {
  const locale: WeekLocale = new Intl.Locale('und', { region });
  return locale.getWeekInfo?.() ?? locale.weekInfo ?? { firstDay: 1, weekend: [6, 7] };
}

/** The week data hold the world and the locale's own region. */
export function supplementalData(locale: string): SupplementalData {
  const region = new Intl.Locale(locale).maximize().region ?? '001';
  const byRegion = (dayOf: (week: WeekInfo) => number | undefined) => {
    const dayIn = (code: string) => (dayOf(weekOf(code)) ?? 0) % 7;
    return { '001': dayIn('001'), [region]: dayIn(region) };
  };
  return {
    weekData: {
      firstDay: byRegion(({ firstDay }) => firstDay),
      weekendStart: byRegion(({ weekend }) => weekend[0]),
      weekendEnd: byRegion(({ weekend }) => weekend.at(-1)),
    },
    defaultRegion: { [locale]: region },
    currencyData: {
      fractions: lazyTable(Intl.supportedValuesOf('currency'), (currency) => {
        const { maximumFractionDigits } = new Intl.NumberFormat('en', {
          style: 'currency',
          currency,
        }).resolvedOptions();
        return maximumFractionDigits === 2 ? undefined : { _digits: String(maximumFractionDigits) };
      }),
    },
  };
}

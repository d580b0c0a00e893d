import { once } from './lazy.ts';
import type { CalendarNode, NameWidth } from './localeElements.ts';

type NameStyle = 'long' | 'short' | 'narrow';

const aSunday = Date.UTC(2001, 6, 1);
const oneDay = 86_400_000;

/** Abbreviated month names of languages for which `Intl` returns only numbers, even if it formats a month alone. */
const shortMonths: Readonly<Record<string, Partial<Record<NameStyle, string>>>> = {
  bg: { short: 'яну фев март апр май юни юли авг сеп окт ное дек', narrow: 'я ф м а м ю ю а с о н д' },
  lt: {
    short: 'saus. vas. kov. bal. geg. birž. liep. rugp. rugs. spal. lapkr. gruod.',
    narrow: 'S V K B G B L R R S L G',
  },
};

/** Returns a day in each month of a year, by the number of the month. */
function monthSamples(calendar: string): ReadonlyMap<string, number> {
  const numbers = new Intl.DateTimeFormat('en-u-nu-latn', { calendar, month: 'numeric', timeZone: 'UTC' });
  const samples = new Map<string, number>();
  for (let day = 0; day < 385; day += 14) {
    const date = Date.UTC(2001, 0, 1) + day * oneDay;
    const number = numbers.format(date);
    if (!samples.has(number)) samples.set(number, date);
  }
  return samples;
}

function byWidth<Names>(make: (style: NameStyle) => Names): Readonly<Record<NameWidth, Names>> {
  const [wide, abbreviated, narrow] = [once(() => make('long')), once(() => make('short')), once(() => make('narrow'))];
  return {
    get wide() {
      return wide();
    },
    get abbreviated() {
      return abbreviated();
    },
    get narrow() {
      return narrow();
    },
  };
}

/**
 * Returns the names of months, days and eras from `Intl`. They can't come from elsewhere, since parsers have to read
 * texts that `Intl` has formatted.
 */
export function calendarData(locale: string, calendar: string): CalendarNode {
  const { language } = new Intl.Locale(locale);
  const formatter = (options: Intl.DateTimeFormatOptions) =>
    new Intl.DateTimeFormat(locale, { calendar, timeZone: 'UTC', ...options });
  const partOf = (format: Intl.DateTimeFormat, partType: string, date: number) =>
    format.formatToParts(date).find(({ type }) => type === partType)?.value ?? '';

  function inContext<Names>(
    field: 'month' | 'weekday',
    collect: (nameOf: (date: number) => string, style: NameStyle) => Names,
  ) {
    const standAloneNames = (style: NameStyle) => {
      // For a Greek month alone, `Intl` returns the form that belongs in a date with a day, as in "5th of March". Next
      // to a year, it returns the form for a month alone.
      if (field === 'month' && style === 'long' && language === 'el') {
        const format = formatter({ year: 'numeric', month: style });
        return (date: number) => partOf(format, field, date);
      }
      const format = formatter({ [field]: style });
      return (date: number) => format.format(date);
    };
    const namesInDate = (style: NameStyle) => {
      const format = formatter({ year: 'numeric', month: 'long', day: 'numeric', [field]: style });
      const getStandAloneName = once(() => standAloneNames(style));
      return (date: number) => {
        const name = partOf(format, field, date);
        return /^\p{N}*$/u.test(name) ? getStandAloneName()(date) : name;
      };
    };
    return {
      format: byWidth((style) => collect(namesInDate(style), style)),
      'stand-alone': byWidth((style) => collect(standAloneNames(style), style)),
    };
  }

  const ownMonthNames = calendar === 'gregory' ? shortMonths[language] : undefined;
  const months = once(() => monthSamples(calendar));
  const dayPeriods = once(() => {
    const hour = formatter({ hour: 'numeric', hour12: true });
    const getDayPeriod = (time: number) => partOf(hour, 'dayPeriod', aSunday + time * oneDay);
    return { format: { wide: { am: getDayPeriod(1 / 3), pm: getDayPeriod(2 / 3) } } };
  });
  const eras = once(() => {
    const era = formatter({ era: 'short' });
    return { eraAbbr: { 0: partOf(era, 'era', Date.UTC(-500, 0)), 1: partOf(era, 'era', aSunday) } };
  });
  return {
    locale,
    months: inContext('month', (nameOf, style) => {
      const names = ownMonthNames?.[style]?.split(' ');
      return Object.fromEntries(
        [...months()].map(([number, date]) => [number, names?.[Number(number) - 1] ?? nameOf(date)]),
      );
    }),
    days: inContext('weekday', (nameOf) => {
      const nameAfter = (days: number) => nameOf(aSunday + days * oneDay);
      return {
        sun: nameAfter(0),
        mon: nameAfter(1),
        tue: nameAfter(2),
        wed: nameAfter(3),
        thu: nameAfter(4),
        fri: nameAfter(5),
        sat: nameAfter(6),
      };
    }),
    get dayPeriods() {
      return dayPeriods();
    },
    get eras() {
      return eras();
    },
  };
}

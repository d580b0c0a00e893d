import { Config } from '../kernel/l10n/config.ts';
import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';
import { languageTag } from './data/languageTag.ts';
import type { CalendarNode, LocaleElements, NameWidth, SupplementalData } from './data/localeElements.ts';
import { calendarOf } from './data/mainNode.ts';
import { platformElements } from './data/platformElements.ts';

function nameWidth(width: string | undefined): NameWidth {
  return width === 'abbreviated' || width === 'narrow' ? width : 'wide';
}

/** What is usual where the user lives. Days count from 0 for Sunday, as a date's do. */
class FrameworkLocaleData {
  #override: LocaleElements | undefined;
  #updated: LocaleElements | undefined;

  getFirstDayOfWeek(): number {
    return this._getWeekData('firstDay');
  }

  getWeekendStart(): number {
    return this._getWeekData('weekendStart');
  }

  getWeekendEnd(): number {
    return this._getWeekData('weekendEnd');
  }

  /** Sunday first, written as they stand alone: "wide", "abbreviated" or "narrow". They are in the language of the texts. */
  getDayNames(width?: string): readonly string[] {
    const { days } = calendarOf(this.__getWords(), 'gregory');
    const { sun, mon, tue, wed, thu, fri, sat } = days['stand-alone'][nameWidth(width)];
    return [sun, mon, tue, wed, thu, fri, sat];
  }

  /** January first, in the same widths. */
  getMonthNames(width?: string): readonly string[] {
    const { months } = calendarOf(this.__getWords(), 'gregory');
    return Object.values(months['stand-alone'][nameWidth(width)]);
  }

  isMonthPriorToYear(): boolean {
    const format = new Intl.DateTimeFormat(languageTag(Config.getLocale()), { dateStyle: 'long' });
    const types = format.formatToParts().map(({ type }) => type);
    return types.indexOf('month') < types.indexOf('year');
  }

  /** Data to use for every locale; without any, each locale has its own again. */
  setBundle(bundle: LocaleElements | undefined): void {
    this.#override = bundle;
  }

  /** Replaces what locales have of their own, but not what `setBundle` put above it. */
  __updateBundle(bundle: LocaleElements | undefined): void {
    this.#updated = bundle;
  }

  __getBundle(locale = Config.getLocale()): LocaleElements {
    return this.#override ?? this.#updated ?? platformElements(locale);
  }

  /** What has the words that stand among the page's texts. */
  __getWords(): LocaleElements {
    return this.__getBundle(Config.getWordsLocale());
  }

  _getCalendarData(): CalendarNode {
    return calendarOf(this.__getBundle(), 'gregory');
  }

  _getRegion(): string | undefined {
    const tag = languageTag(Config.getLocale());
    return new Intl.Locale(tag).region ?? this.__getBundle().supplemental.defaultRegion[tag];
  }

  _getWeekData(key: keyof SupplementalData['weekData']): number {
    const days = this.__getBundle().supplemental.weekData[key];
    return days[this._getRegion() ?? '001'] ?? days['001'];
  }
}

export const LocaleData = new FrameworkLocaleData();

_registerLegacyNamespaceProp('LocaleData', LocaleData);

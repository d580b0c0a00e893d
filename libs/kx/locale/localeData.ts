import { Config } from '../kernel/l10n/config.ts';
import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';
import { languageTag } from './data/languageTag.ts';
import type { CalendarNode, LocaleElements, NameWidth, SupplementalData } from './data/localeElements.ts';
import { calendarOf } from './data/mainNode.ts';
import { platformElements } from './data/platformElements.ts';

function nameWidth(width: string | undefined): NameWidth {
  return width === 'abbreviated' || width === 'narrow' ? width : 'wide';
}

/** Regional conventions of the user. Days are numbers from 0 for Sunday, like those of `Date`. */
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

  /**
   * Returns the names from Sunday on, as used outside a date. `width` is "wide", "abbreviated" or "narrow". The
   * language is that of the app's texts.
   */
  getDayNames(width?: string): readonly string[] {
    const { days } = calendarOf(this.__getWords(), 'gregory');
    const { sun, mon, tue, wed, thu, fri, sat } = days['stand-alone'][nameWidth(width)];
    return [sun, mon, tue, wed, thu, fri, sat];
  }

  /** Returns the names from January on, in the same widths. */
  getMonthNames(width?: string): readonly string[] {
    const { months } = calendarOf(this.__getWords(), 'gregory');
    return Object.values(months['stand-alone'][nameWidth(width)]);
  }

  isMonthPriorToYear(): boolean {
    const format = new Intl.DateTimeFormat(languageTag(Config.getLocale()), { dateStyle: 'long' });
    const types = format.formatToParts().map(({ type }) => type);
    return types.indexOf('month') < types.indexOf('year');
  }

  /** Sets the data for all locales. Without a bundle, each locale has its own data again. */
  setBundle(bundle: LocaleElements | undefined): void {
    this.#override = bundle;
  }

  /** Replaces the data of the locales themselves. A bundle from `setBundle` still overrides it. */
  __updateBundle(bundle: LocaleElements | undefined): void {
    this.#updated = bundle;
  }

  __getBundle(locale = Config.getLocale()): LocaleElements {
    return this.#override ?? this.#updated ?? platformElements(locale);
  }

  /** Returns the data whose words match the language of the app's texts. */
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

/*
 * Connects the steps for formatting, parsing and describing numbers. Options, pattern and locale
 * are first resolved to settings, and the formatter or parser then works with these settings
 * alone. Formatting and parsing check the options before that, under the name of the called
 * method.
 */
import { getGetOption } from '../converter/optionReader.ts';
import type { LocaleElements } from '../data/localeElements.ts';
import { getLocaleElementsMainNodeKey } from '../data/mainNode.ts';
import { checkOptions } from './checkOptions.ts';
import { formatNumber } from './format.ts';
import type { NumberOptions, ResolvedNumberOptions } from './numberOptions.ts';
import { parseNumber, roundParsed } from './parse.ts';
import { summarize } from './resolvedOptions.ts';
import { resolveSettings } from './settings.ts';

/**
 * Used only if the options are undefined. A given object replaces this one as a whole, because
 * nothing is merged here.
 */
const defaultOptions: NumberOptions = { useGrouping: true, style: 'decimal' };

/** Returns a function for formatting many numbers. It evaluates options, pattern and locale only once. */
export function numberFormatter(
  bundle: LocaleElements,
  options: NumberOptions,
  locale: string | undefined,
  wordsBundle?: LocaleElements,
) {
  checkOptions(options, 'CrvNumberConverter.format');
  // The returned function keeps these settings, so later changes to the bundle or locale need a
  // new formatter.
  const settings = resolveSettings(bundle, options, locale, wordsBundle);
  return (value: number | string) => formatNumber(value, settings);
}

/**
 * A single stateless object serves all callers, so each call has to bring its bundle, options and
 * locale.
 */
const engine = {
  format(value: number | string, bundle: LocaleElements, options = defaultOptions, locale?: string): string {
    return numberFormatter(bundle, options, locale)(value);
  },

  /** Returns numbers unchanged. */
  parse(text: string | number, bundle: LocaleElements, options = defaultOptions, locale?: string): number {
    if (typeof text !== 'string') return Number(text);
    checkOptions(options, 'CrvNumberConverter.parse');
    const settings = resolveSettings(bundle, options, locale);
    const value = parseNumber(text, settings);
    const getOption = getGetOption(options, 'CrvNumberConverter.parse');
    // Rounding is opt-in: without the option, parsing keeps digits that formatting would drop.
    return getOption('roundDuringParse', 'boolean', null, false) ? roundParsed(value, settings) : value;
  },

  /** The default locale is that of the bundle. */
  resolvedOptions(bundle: LocaleElements, options = defaultOptions, locale?: string): ResolvedNumberOptions {
    const resolvedLocale = locale || getLocaleElementsMainNodeKey(bundle);
    return summarize(options, resolveSettings(bundle, options, resolvedLocale), resolvedLocale);
  },
};

/** Formats and parses numbers with a given locale bundle. */
export const CrvNumberConverter = { getInstance: () => engine };

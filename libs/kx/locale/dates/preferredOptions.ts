/*
 * Adds the user's preferred patterns and time zone to the options of a converter. Preferences only
 * fill gaps, because the given options are merged last.
 */
import { getDateTimePreferences } from '../converter/preferences.ts';
import type { NativeDateTimeOptions } from './dateOptions.ts';
import type { PatternDateTimeOptions } from './patternDateTimeConverter.ts';

type Style = Intl.DateTimeFormatOptions['dateStyle'];

/** Users can only choose patterns for the short and medium styles. */
function patternFor(dateStyle: Style, timeStyle: Style): string | undefined {
  const preferences = getDateTimePreferences();
  const isPreferred = (style: Style) => style === 'short' || style === 'medium';
  const date = isPreferred(dateStyle) ? preferences.dateStyle?.[dateStyle] : undefined;
  const time = isPreferred(timeStyle) ? preferences.timeStyle?.[timeStyle] : undefined;
  // Drops missing parts, so a date pattern alone gets no trailing space. An empty result becomes
  // undefined.
  return [date, time].filter(Boolean).join(' ') || undefined;
}

/** Returns the options with the user's preferences, unless an option overrides them. */
export function getPreferencesMergedWithConverterOptions(
  options: NativeDateTimeOptions = {},
): NativeDateTimeOptions & Partial<PatternDateTimeOptions> {
  const { timeZone } = getDateTimePreferences();
  const isEmpty = Object.keys(options).length === 0;
  // Without options, the preferred short date applies.
  const pattern = isEmpty ? patternFor('short', undefined) : patternFor(options.dateStyle, options.timeStyle);
  // The last spread wins. A key that is present in `options` replaces the preference even if its
  // value is undefined.
  return { ...(pattern && { pattern }), ...(timeZone && { timeZone }), ...options };
}

/*
 * Lets the user try number conversion with a locale, a currency, a text to parse and a value to
 * format. show builds one converter per format and uses this set for both grids, so a format
 * parses and formats with the same options. Changes of the fields run show again, and the function
 * that render returns restores the locale that was set before.
 */
import { Config } from 'kxs/kxconfig';
import { IntlNumberConverter, type NumberOptions } from 'kxs/kxconverter-number';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

/**
 * A function instead of a constant, because the currency formats depend on what the user has
 * typed. The keys serve as tile labels and are also used by show to pick the formats for parsing.
 * In the accounting pattern the part after the semicolon is for negative numbers: in an English
 * locale -1234567.891 becomes (1,234,567.89).
 */
const formatsFor = (currency: string): Readonly<Record<string, NumberOptions>> => ({
  Number: {},
  'Amount of money': { style: 'currency', currency },
  'With its code': { style: 'currency', currency, currencyDisplay: 'code' },
  'With its name': { style: 'currency', currency, currencyDisplay: 'name' },
  Percentage: { style: 'percent', maximumFractionDigits: 2 },
  Short: { decimalFormat: 'short' },
  'Short amount': { style: 'currency', currency, currencyFormat: 'short' },
  Long: { decimalFormat: 'long' },
  Bytes: { style: 'unit', unit: 'byte' },
  Accounting: { pattern: '#,##0.00;(#,##0.00)' },
  Scientific: { pattern: '0.###E0' },
});

/** Returns the parsed value, or the error message for the user. */
function parseText(converter: IntlNumberConverter, text: string): string {
  try {
    // String also covers results that are not numbers, so the tile always gets text.
    return String(converter.parse(text));
  } catch (error) {
    return error instanceof Error ? error.message : String(error);
  }
}

const tile = (label: string, text: string) =>
  make('div', { className: 'workbench-tile' }, make('small', {}, label), make('strong', {}, make('bdi', {}, text)));

export const piece: Piece = {
  title: 'Numbers and money',
  render(host) {
    const localeBefore = Config.getLocale();
    const locale = labelledInput('Locale', localeBefore);
    const currency = labelledInput('Currency', 'EUR');
    const typed = labelledInput('Typed by the user', '1,234.5');
    const value = labelledInput('Value', '-1234567.891');
    const parsedTiles = make('div', { className: 'workbench-grid' });
    const formattedTiles = make('div', { className: 'workbench-grid' });
    const show = () => {
      // An emptied currency field falls back to EUR, because the currency style cannot work
      // without a code.
      const converters = Object.entries(formatsFor(currency.input.value || 'EUR')).map(
        ([label, options]) => [label, new IntlNumberConverter(options)] as const,
      );
      // Only four formats are offered for parsing. They are chosen by label, so a label renamed in
      // formatsFor must be renamed here too, or its tile silently disappears.
      parsedTiles.replaceChildren(
        ...converters
          .filter(([label]) => ['Number', 'Amount of money', 'Percentage', 'Accounting'].includes(label))
          .map(([label, converter]) => tile(label, parseText(converter, typed.input.value))),
      );
      formattedTiles.replaceChildren(
        ...converters.map(([label, converter]) => tile(label, converter.format(value.input.value))),
      );
    };
    // As the converters are created inside show, running it as the callback of setLocale is enough
    // to replace the old ones.
    locale.input.addEventListener('change', () => Config.setLocale(locale.input.value, show));
    for (const { input } of [currency, typed, value]) input.addEventListener('input', show);
    show();
    host.append(
      make('div', { className: 'workbench-form' }, locale.field, currency.field),
      make('h3', {}, 'Parsed'),
      make('div', { className: 'workbench-form' }, typed.field),
      parsedTiles,
      make('h3', {}, 'Formatted'),
      make('div', { className: 'workbench-form' }, value.field),
      formattedTiles,
    );
    // The locale belongs to Config and not to this piece, so it would otherwise stay changed after
    // the piece is gone.
    return () => Config.setLocale(localeBefore);
  },
};

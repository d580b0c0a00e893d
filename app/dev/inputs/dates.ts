/*
 * Lets the user try date and time conversion with a locale, a time zone, a text to parse and a
 * value to format. Any input leads to show, which rebuilds the three grids of tiles from the
 * current contents of the fields. Converters are created anew on each run, so they pick up the
 * current locale and zone. The locale is set for the whole framework, so the function that render
 * returns puts the former one back.
 */
import { Config } from 'kxs/kxconfig';
import { CrvDateTimeConverter, type DateTimeOptions, IntlDateTimeConverter } from 'kxs/kxconverter-datetime';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

/**
 * The keys are the labels of the tiles. Their order matters: show parses the typed text with the
 * first three formats only, while it formats the value with all of them.
 */
const formats: Readonly<Record<string, DateTimeOptions>> = {
  Date: { dateStyle: 'short' },
  Time: { timeStyle: 'short' },
  'Date and time': { dateStyle: 'short', timeStyle: 'short' },
  'Medium date': { dateStyle: 'medium' },
  'Long date': { dateStyle: 'long' },
  'Full date and time': { dateStyle: 'full', timeStyle: 'short' },
  '12 hours': { hour: 'numeric', minute: '2-digit', hour12: true },
  'MM/dd/yy, hh:mm a': { pattern: 'MM/dd/yy, hh:mm a' },
  'EEE d MMM yyyy HH:mm XXX': { pattern: 'EEE d MMM yyyy HH:mm XXX' },
};

/** Returns the converted value, or the error message for the user. */
function outcome(convert: () => string | null): string {
  try {
    // A null result becomes the word "nothing", so the tile is not left blank.
    return convert() ?? 'nothing';
  } catch (error) {
    return error instanceof Error ? error.message : String(error);
  }
}

/**
 * The bdi element isolates the direction of the text, so a result in a right-to-left language does
 * not disturb its surroundings.
 */
const tile = (label: string, text: string) =>
  make('div', { className: 'workbench-tile' }, make('small', {}, label), make('strong', {}, make('bdi', {}, text)));

export const piece: Piece = {
  title: 'Dates and times',
  render(host) {
    // Must be read before the user can change the locale, because it is both the initial text of
    // the field and the value to restore at the end.
    const localeBefore = Config.getLocale();
    const locale = labelledInput('Locale', localeBefore);
    const timeZone = labelledInput('Time zone', Intl.DateTimeFormat().resolvedOptions().timeZone);
    const typed = labelledInput('Typed by the user', '3/15/26 4:30 pm');
    const value = labelledInput('Value', new Date().toISOString());
    const parsedTiles = make('div', { className: 'workbench-grid' });
    const formattedTiles = make('div', { className: 'workbench-grid' });
    const relative = make('div', { className: 'workbench-grid' });
    const show = () => {
      const zone = timeZone.input.value;
      // An empty zone spreads as nothing, so the converter gets no timeZone option at all. The
      // converter is built inside the callback of outcome, so an error over an unknown zone or a
      // half-typed one ends up in the tile instead of stopping show.
      const withConverter = (format: DateTimeOptions, convert: (converter: IntlDateTimeConverter) => string | null) =>
        outcome(() => convert(new IntlDateTimeConverter({ ...format, ...(zone && { timeZone: zone }) })));
      const relativeTo = (options: object) =>
        outcome(() => CrvDateTimeConverter.getInstance().formatRelative(value.input.value, options));
      parsedTiles.replaceChildren(
        ...Object.entries(formats)
          .slice(0, 3)
          .map(([label, format]) =>
            tile(
              label,
              withConverter(format, (converter) => converter.parse(typed.input.value)),
            ),
          ),
      );
      formattedTiles.replaceChildren(
        ...Object.entries(formats).map(([label, format]) =>
          tile(
            label,
            withConverter(format, (converter) => converter.format(value.input.value)),
          ),
        ),
      );
      relative.replaceChildren(
        tile('From now', relativeTo({})),
        tile('In days', relativeTo({ dateField: 'day' })),
        tile('In the calendar', relativeTo({ formatUsing: 'calendar' })),
      );
    };
    // The locale is applied on change, not on every keystroke, so an unfinished language tag is
    // not set. show is passed as the callback of setLocale rather than called directly after it.
    locale.input.addEventListener('change', () => Config.setLocale(locale.input.value, show));
    for (const { input } of [timeZone, typed, value]) input.addEventListener('input', show);
    // Fills the grids once, since no event has happened yet.
    show();
    host.append(
      make('div', { className: 'workbench-form' }, locale.field, timeZone.field),
      make('h3', {}, 'Parsed'),
      make('div', { className: 'workbench-form' }, typed.field),
      parsedTiles,
      make('h3', {}, 'Formatted'),
      make('div', { className: 'workbench-form' }, value.field),
      formattedTiles,
      make('h3', {}, 'Relative to now'),
      relative,
    );
    return () => Config.setLocale(localeBefore);
  },
};

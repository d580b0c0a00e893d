import { element } from '../../elements/element.ts';
import { anything, boolean, number, record, string } from '../../elements/property.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { CurrentItem } from './currentItem.ts';

// The widget checks the values of string options itself, with its own error messages.
export const filmStrip = element(
  'kx-film-strip',
  {
    orientation: string.as<'horizontal' | 'vertical'>().or('horizontal'),
    /** If this is less than 1, a page contains as many items as fit. */
    maxItemsPerPage: number.or(0),
    /** Shows the arrows beside the pages, or on top of them. */
    arrowPlacement: string.as<'adjacent' | 'overlay'>().or('adjacent'),
    /** With "auto", arrows beside the pages are always visible, and those on top of them appear on hover. */
    arrowVisibility: string.as<'visible' | 'hidden' | 'hover' | 'auto'>().or('auto'),
    /** With "page", the first page follows the last one. */
    looping: string.as<'off' | 'page'>().or('off'),
    /** Item that the strip keeps in view. An id or an index alone is also accepted. */
    currentItem: anything<CurrentItem | string | number>().writeback(),
    disabled: boolean.or(false),
    translations: record({
      labelAccArrowPreviousPage: string,
      labelAccArrowNextPage: string,
      tipArrowPreviousPage: string,
      tipArrowNextPage: string,
      labelPageInformation: string,
    }).or({}),
  },
  { methods: ['getPagingModel', 'refresh', 'getNodeBySubId', 'getSubIdByNode'] },
);

export type FilmStripOptions = OptionsOf<typeof filmStrip>;

const supportedValues: Readonly<Record<string, readonly unknown[]>> = {
  orientation: ['horizontal', 'vertical'],
  arrowPlacement: ['adjacent', 'overlay'],
  arrowVisibility: ['visible', 'hidden', 'hover', 'auto'],
  looping: ['off', 'page'],
};

/** Options with a fixed set of values. */
export const checkedOptions = Object.keys(supportedValues);

export function checkOption(name: string, value: unknown): void {
  const values = supportedValues[name];
  if (!values || values.includes(value)) return;
  throw new Error(`Kestrix FilmStrip: Unsupported value set as '${name}' property: ${value}`);
}

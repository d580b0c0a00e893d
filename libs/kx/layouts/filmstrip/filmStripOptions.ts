import { element } from '../../elements/element.ts';
import { anything, boolean, number, record, string } from '../../elements/property.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { CurrentItem } from './currentItem.ts';

// Their values are checked by the widget, which says in its own words what is wrong.
export const filmStrip = element(
  'kx-film-strip',
  {
    orientation: string.as<'horizontal' | 'vertical'>().or('horizontal'),
    /** Below 1, a page holds as many items as fit. */
    maxItemsPerPage: number.or(0),
    /** Beside the pages, or over them. */
    arrowPlacement: string.as<'adjacent' | 'overlay'>().or('adjacent'),
    /** With "auto", arrows beside the pages are always there, and those over them come with the mouse. */
    arrowVisibility: string.as<'visible' | 'hidden' | 'hover' | 'auto'>().or('auto'),
    /** With "page", the first page follows the last one. */
    looping: string.as<'off' | 'page'>().or('off'),
    /** An id or an index alone will do. */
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

const supported: Readonly<Record<string, readonly unknown[]>> = {
  orientation: ['horizontal', 'vertical'],
  arrowPlacement: ['adjacent', 'overlay'],
  arrowVisibility: ['visible', 'hidden', 'hover', 'auto'],
  looping: ['off', 'page'],
};

/** The options that have a fixed set of values. */
export const checkedOptions = Object.keys(supported);

export function checkOption(name: string, value: unknown): void {
  const values = supported[name];
  if (!values || values.includes(value)) return;
  throw new Error(`Kestrix FilmStrip: Unsupported value set as '${name}' property: ${value}`);
}

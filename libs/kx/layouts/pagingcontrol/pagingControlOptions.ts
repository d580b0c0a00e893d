import { element } from '../../elements/element.ts';
import { anything, number, oneOf, record, string } from '../../elements/property.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { PagedData } from './pagedData.ts';

export const pagingControl = element(
  'kx-paging-control',
  {
    /** A paging model, or a data provider that shows one page at a time. */
    data: anything<PagedData>(),
    /** With "loadMore", the list grows block by block. */
    mode: oneOf('page', 'loadMore').or('page'),
    /** Defaults to the page size of the data. */
    pageSize: number,
    pageOptions: record({
      orientation: oneOf('horizontal', 'vertical'),
      type: oneOf('numbers', 'dots'),
      /** At least 5. */
      maxPageLinks: number,
    }).or({}),
    loadMoreOptions: record({
      /** Number of items after which no more are loaded. */
      maxCount: number,
    }).or({}),
    /** With "fit", parts that are too wide for the control are hidden, page links first. */
    overflow: oneOf('fit', 'hidden').or('fit'),
    translations: record({
      labelAccPaging: string,
      labelAccPageNumber: string,
      labelAccNavPage: string,
      labelAccNavFirstPage: string,
      labelAccNavPreviousPage: string,
      labelAccNavNextPage: string,
      labelAccNavLastPage: string,
      tipNavFirstPage: string,
      tipNavPreviousPage: string,
      tipNavNextPage: string,
      tipNavLastPage: string,
      tipNavPageLink: string,
      labelNavInputPage: string,
      labelNavInputPageMax: string,
      labelRange: string,
      labelRangeMax: string,
      labelRangeMaxAtLeast: string,
      labelLoadMore: string,
      labelLoadMoreMaxRows: string,
      errMaxPageLinksInvalidSummary: string,
      errMaxPageLinksInvalidDetail: string,
    }).or({}),
  },
  {
    methods: [
      'page',
      'firstPage',
      'previousPage',
      'nextPage',
      'lastPage',
      'loadNext',
      'refresh',
      'getNodeBySubId',
      'getSubIdByNode',
    ],
    events: ['kxReady'],
  },
);

export type PagingControlOptions = OptionsOf<typeof pagingControl>;

/** Defaults for options that aren't set. */
export const defaultValues = { pageSize: 25, maxPageLinks: 6, maxCount: 500 } as const;

/** Returns a text of the control by its key. */
export type Translate = (key: string, parameters?: Readonly<Record<string, unknown>>) => string;

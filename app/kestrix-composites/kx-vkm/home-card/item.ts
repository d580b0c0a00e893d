import type { ReadonlyObservable } from 'kxs/kxobservable';
import type { model, services } from 'vkcore';
import type { Values } from '../../../templates/record.ts';

export type CardSetting = services.HomePageCardSetting;

/** The members of a `CollectionOfRows` that cards use. */
export interface CardPage {
  readonly rows?: readonly model.Row[];
  readonly hasMore?: boolean | string;
  readonly aggregations?: unknown;
  readonly querySuccessful?: boolean;
  readonly isCachedAnswer?: boolean;
}

/**
 * `home.<resource>.data` from the store, with the card's setting. For suggestions: `{ rows }`, with the `data` of their
 * list.
 */
export interface CardData {
  readonly cardSetting?: CardSetting | undefined;
  readonly rows?: CardPage | undefined;
  readonly totalCount?: number | undefined;
  readonly savedSearchRun?: boolean | undefined;
  /** Label and icon of a card of the type "list", which has no rows. */
  readonly label?: string | undefined;
  readonly icon?: string | undefined;
}

/** Company news, and the company that the first item is about. */
export interface CompanyNewsItem {
  readonly cardSetting?: CardSetting | undefined;
  readonly homeObject?: { readonly data?: { readonly entries?: readonly Values[] } | undefined } | undefined;
  readonly OrganizationName?: unknown;
  readonly accountTier?: unknown;
  readonly accountScore?: unknown;
}

export interface ReportChartItem {
  /** Number of the report. */
  readonly id?: string | number | undefined;
  readonly chartConfiguration?: ReadonlyObservable<Values | undefined> | undefined;
  readonly chartData?: ReadonlyObservable<readonly Values[] | undefined> | undefined;
  readonly objectResourceName?: string | undefined;
}

/** Data that a card is built from. Cards never change it, so it may contain objects from the store. */
export interface HomeCardItem extends CompanyNewsItem, ReportChartItem {
  /** "visualization" for a report's chart. Other values have no effect. */
  readonly type?: string | undefined;
  readonly data?: CardData | undefined;
}

/** Lists of values by attribute. */
export interface CardLists {
  readonly ActivityTypeCode?: readonly Values[] | undefined;
}

export const rowsOf = ({ rows: page }: CardData): readonly model.Row[] => page?.rows ?? [];

export const hasMore = ({ rows: page }: CardData): boolean => String(page?.hasMore) === 'true';

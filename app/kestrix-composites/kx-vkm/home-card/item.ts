import type { ReadonlyObservable } from 'kxs/kxobservable';
import type { model, services } from 'vkcore';
import type { Values } from '../../../templates/record.ts';

export type CardSetting = services.HomePageCardSetting;

/** A `CollectionOfRows`, as far as cards read it. */
export interface CardPage {
  readonly rows?: readonly model.Row[];
  readonly hasMore?: boolean | string;
  readonly aggregations?: unknown;
  readonly querySuccessful?: boolean;
  readonly isKeptAnswer?: boolean;
}

/** The store's `home.<resource>.data` with the card's setting. Suggestions: `{ rows }`, with the `data` of their list. */
export interface CardData {
  readonly cardSetting?: CardSetting | undefined;
  readonly rows?: CardPage | undefined;
  readonly totalCount?: number | undefined;
  readonly savedSearchRun?: boolean | undefined;
  /** What a card of the type "list" shows: it has no rows. */
  readonly label?: string | undefined;
  readonly icon?: string | undefined;
}

/** News of companies, and the company that the first is about. */
export interface CompanyNewsItem {
  readonly cardSetting?: CardSetting | undefined;
  readonly homeObject?: { readonly data?: { readonly entries?: readonly Values[] } | undefined } | undefined;
  readonly OrganizationName?: unknown;
  readonly accountTier?: unknown;
  readonly accountScore?: unknown;
}

export interface ReportChartItem {
  /** The report's number. */
  readonly id?: string | number | undefined;
  readonly chartConfiguration?: ReadonlyObservable<Values | undefined> | undefined;
  readonly chartData?: ReadonlyObservable<readonly Values[] | undefined> | undefined;
  readonly objectResourceName?: string | undefined;
}

/** What a card is drawn from. It is never changed, so it may hold what the store holds. */
export interface HomeCardItem extends CompanyNewsItem, ReportChartItem {
  /** "visualization" makes a report chart; nothing else counts. */
  readonly type?: string | undefined;
  readonly data?: CardData | undefined;
}

/** Lists of values by attribute. */
export interface CardLists {
  readonly ActivityTypeCode?: readonly Values[] | undefined;
}

export const rowsOf = ({ rows: page }: CardData): readonly model.Row[] => page?.rows ?? [];

export const hasMore = ({ rows: page }: CardData): boolean => String(page?.hasMore) === 'true';

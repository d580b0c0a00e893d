import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { Hook } from '../../runtime/hook.ts';
import type { Avatar } from '../../state/slices/avatars.ts';
import type { FeedAnswer } from '../../state/slices/feeds.ts';
import type { SavedSearch } from '../../state/slices/savedSearch.ts';
import type { RecordValues } from '../../util/values.ts';
import type { DataSource } from '../manager/dataProviderChooser.ts';

/** The record that lists of values are wanted for. */
export interface LovRecord {
  readonly objectName: string;
  readonly row?: Row | undefined;
}

/** Begins to fetch the lists of values that a view of a type shows. */
export const prefetchLovs = new Hook<(resource: string, viewType: string, record: LovRecord) => void>(() => {});

/** Lists that the device makes of what the user opened and marked. */
export interface SmartLists {
  getRecents(span?: number): Promise<CollectionOfRows | undefined>;
  getFavorites(resource?: string, searchText?: string): Promise<CollectionOfRows | undefined>;
  getUserMarkedFavorites(resources?: readonly string[], searchText?: string): Promise<CollectionOfRows | undefined>;
  /** Favourites and recents first. */
  getSmartList(rows: CollectionOfRows, isShared: boolean): Promise<CollectionOfRows | undefined>;
  /** Changes the names and the values so that they list what shares the row's account. */
  updateSmartListQuery(row: Row, resource: string, queryNames: string[], queryValues: RecordValues): Promise<void>;
}

export const smartLists = new Hook<SmartLists>({
  getRecents: async () => undefined,
  getFavorites: async () => undefined,
  getUserMarkedFavorites: async () => undefined,
  getSmartList: async (rows) => rows,
  updateSmartListQuery: async () => {},
});

/** A field whose values are records, which depend on the record that the field belongs to. */
export interface ChoiceField {
  readonly name: string | undefined;
  readonly row: Row | undefined;
  /** The item of the record's child collection that has the field. */
  readonly childRow: RecordValues | undefined;
}

/** Where the choices for a field are. Nothing when all records of their type can be chosen. */
export const findChoices = new Hook<(resource: string, field: ChoiceField) => Promise<string | undefined>>(
  async () => undefined,
);

export interface PictureRequest {
  readonly objectName: string;
  readonly row?: Row | RecordValues | undefined;
}

/** The pictures of records. */
export interface Pictures {
  /** The one that the device has. */
  find(primaryKey: string): Promise<Avatar | undefined>;
  /** The device's, else the server's. */
  fetch(
    primaryKey: string,
    attachmentId: string,
    request: PictureRequest,
    attachmentType: string | undefined,
  ): Promise<Avatar | undefined>;
}

export const pictures = new Hook<Pictures>({ find: async () => undefined, fetch: async () => undefined });

const unavailable = (service: string) => async (): Promise<never> => {
  throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE, `${service} unavailable`);
};

/** A chart of the records that a saved search finds. */
export interface ChartQuery {
  /** The id of the saved search. */
  readonly path: string;
  /** JSON text. */
  readonly chartConfig: string;
  readonly chartType: string;
}

/** What the search service tells beside records. */
export interface SearchFacts {
  /** The types that it knows. */
  getAllResourceNames(): Promise<readonly string[]>;
  getSavedSearches(resource: string, source: DataSource): Promise<readonly SavedSearch[]>;
  getElasticAggregation(
    resource: string,
    kind: string,
    definition: { readonly aggregationAttribute: string },
    filter: Readonly<Record<string, readonly [value: unknown, operator: string]>>,
    limit: number,
  ): Promise<unknown>;
}

export const searchFacts = new Hook<SearchFacts>({
  getAllResourceNames: async () => [],
  getSavedSearches: async () => [],
  getElasticAggregation: unavailable('Elastic Server'),
});

export const readChart = new Hook<(query: ChartQuery) => Promise<unknown>>(unavailable('Elastic Server'));

export interface ReportQuery {
  /** Where the report service has the report. */
  readonly path: string;
  readonly filterExpressions?: readonly string[] | undefined;
}

export const readReport = new Hook<(query: ReportQuery) => Promise<unknown>>(unavailable('BI'));

export type FeedKind = 'todo' | 'history';

export interface FeedQuery {
  readonly resource: string;
  readonly id: string | number;
  readonly kind: FeedKind;
  readonly limit: number | undefined;
  readonly keywords: readonly string[] | undefined;
  readonly extraQuery: string;
}

export const readFeed = new Hook<(query: FeedQuery) => Promise<FeedAnswer>>(unavailable('Feeds'));

export interface CompanyNewsQuery {
  /** Several are joined by ",". */
  readonly companyId: string | number;
  readonly offset?: number;
  readonly daysInPast?: number;
  readonly limit?: number;
}

export const readCompanyNews = new Hook<(query: CompanyNewsQuery, source: DataSource) => Promise<unknown>>(
  unavailable('Company news'),
);

export interface RecommendationQuery {
  /** As the service calls the type. */
  readonly objectName: string;
  readonly itemId: string | number;
  readonly sourceType?: string | undefined;
}

export const fetchRecommendations = new Hook<(query: RecommendationQuery) => Promise<unknown>>(
  unavailable('Recommendations'),
);

/** What the user thinks of a recommendation, and which one it was. */
export interface RecommendationFeedback {
  readonly ObjectId: unknown;
  readonly ObjectType: string;
  readonly RecommendationContext: unknown;
  /** Such as "DISMISSED" or "ACTED_ON". */
  readonly RecommendationFeedbackType: string;
  readonly RecommendationSourceType: unknown;
  readonly RecommendationSourceSubType: unknown;
  readonly RecommendationSourceId: unknown;
}

export const sendRecommendationFeedback = new Hook<(feedback: RecommendationFeedback) => Promise<unknown>>(
  unavailable('Recommendations'),
);

/** Asks the server for records that may be the same as a new one. */
export const findDuplicates = new Hook<(resource: string, row: Row) => Promise<unknown>>(unavailable('Duplicates'));

/** What the company tells its users in the app. */
export const findNotifications = new Hook<(source: DataSource) => Promise<CollectionOfRows>>(async (source) =>
  Object.assign(new CollectionOfRows(), { querySuccessful: true, source }),
);

// Requests to the providers of insights.

/** A chart of the records that a saved search finds. */
export interface ChartQuery {
  /** ID of the saved search. */
  readonly path: string;
  /** JSON text. */
  readonly chartConfig: string;
  readonly chartType: string;
}

export interface ReportQuery {
  /** Path of the report in the report service. */
  readonly path: string;
  readonly filterExpressions?: readonly string[] | undefined;
}

export type FeedKind = 'todo' | 'history';

export interface FeedQuery {
  readonly resource: string;
  readonly id: string | number;
  readonly kind: FeedKind;
  readonly limit: number | undefined;
  readonly keywords: readonly string[] | undefined;
  readonly extraQuery: string;
}

export interface CompanyNewsQuery {
  /** Several IDs are separated by ",". */
  readonly companyId: string | number;
  readonly offset?: number;
  readonly daysInPast?: number;
  readonly limit?: number;
}

export interface RecommendationQuery {
  /** The service's name for the object type. */
  readonly objectName: string;
  readonly itemId: string | number;
  readonly sourceType?: string | undefined;
}

/** The user's opinion of a recommendation, and the data that identifies the recommendation. */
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

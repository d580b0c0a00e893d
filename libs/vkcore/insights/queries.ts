// What the providers of insights are asked.

/** A chart of the records that a saved search finds. */
export interface ChartQuery {
  /** The id of the saved search. */
  readonly path: string;
  /** JSON text. */
  readonly chartConfig: string;
  readonly chartType: string;
}

export interface ReportQuery {
  /** Where the report service has the report. */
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
  /** Several are joined by ",". */
  readonly companyId: string | number;
  readonly offset?: number;
  readonly daysInPast?: number;
  readonly limit?: number;
}

export interface RecommendationQuery {
  /** As the service calls the type. */
  readonly objectName: string;
  readonly itemId: string | number;
  readonly sourceType?: string | undefined;
}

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

/*
 * Connects queries, which are plain objects, with the providers that answer them. Most functions
 * only unpack a query and pass it on. Reports, charts and feeds need more: a report may come from
 * the device instead of the server, a chart's configuration is parsed and checked before the
 * request, and a feed's answer is brought into a fixed shape.
 */
import type { Row } from '../model/row.ts';
import { isObject } from '../runtime/isObject.ts';
import type { FeedAnswer } from '../state/slices/feeds.ts';
import type { RecordValues } from '../util/values.ts';
import { DuplicateProvider } from './duplicateProvider.ts';
import { FeedsDataProvider } from './feeds/feedsDataProvider.ts';
import type { ChartQuery, FeedQuery, RecommendationFeedback, RecommendationQuery, ReportQuery } from './queries.ts';
import { RecommendationProvider } from './recommendationProvider.ts';
import { BIProvider } from './reports/biProvider.ts';
import { createChartError } from './reports/chartFields.ts';
import { requireService } from './serviceGuard.ts';

export { readNews } from './companyNews.ts';

/**
 * The provider doesn't use the second argument.
 */
export const findDuplicates = (resource: string, row: Row) =>
  DuplicateProvider.getInstance().getDuplicatesDataRemote(resource, undefined, row);

export const fetchRecommendations = ({ objectName, itemId, sourceType }: RecommendationQuery) =>
  RecommendationProvider.getInstance().getRecommendationDataRemote(objectName, itemId, sourceType);

export const sendFeedback = (feedback: RecommendationFeedback) =>
  RecommendationProvider.getInstance().submitRecommendationsFeedback(feedback);

const hasRows = ({ Rows }: RecordValues) => Array.isArray(Rows) && Rows.length > 0;

/** Returns a report. Without an answer from the server, returns the stored rows of the report's last run. */
export async function readReport({ path, filterExpressions }: ReportQuery) {
  const provider = BIProvider.getInstance();
  // `allSettled` keeps a failure as a value, so that the stored report can be tried before the
  // error is thrown.
  const [result] = await Promise.allSettled([provider.getBIReportRemote(path, filterExpressions)]);
  if (result.status === 'fulfilled' && hasRows(result.value)) return result.value;
  // The device also stores empty reports, so rows of earlier runs can't appear after a run without rows.
  const storedReport = await provider.getBIReportLocal(path, filterExpressions);
  if (hasRows(storedReport)) return storedReport;
  // The server's error surfaces only if the device has no rows either.
  if (result.status === 'rejected') throw result.reason;
  return result.value;
}

export async function readChart({ path, chartConfig, chartType }: ChartQuery) {
  requireService('Elastic Server');
  const parameters: unknown = JSON.parse(chartConfig);
  // The object type is needed as a separate argument below, so a configuration without it fails
  // before any request.
  if (!isObject(parameters) || !isObject(parameters.entity) || typeof parameters.entity.resourceName !== 'string') {
    throw createChartError('The chart has no object type');
  }
  return BIProvider.getInstance().getSSReportRemote(parameters.entity.resourceName, path, parameters, chartType);
}

export async function readFeed({ resource, id, kind, limit, keywords, extraQuery }: FeedQuery): Promise<FeedAnswer> {
  const feed = await FeedsDataProvider.getInstance().getFeedsData(resource, id, kind, limit, keywords, extraQuery);
  // Entries that aren't objects are dropped, and other fields of the answer are kept. An answer
  // without a list counts as an empty feed, whereas a failed request still rejects.
  return isObject(feed) && Array.isArray(feed.items) ? { ...feed, items: feed.items.filter(isObject) } : { items: [] };
}

/*
 * Supplies date buckets from the device while they are recent or the device is offline, and from
 * the search service otherwise. Each period has its own stored list and its own refresh time. A
 * successful fetch sets the time, and getDateBuckets then stores the list.
 */
import { Constants } from '../../constants/index.ts';
import { isOnline } from '../../device/deviceInfoProvider.ts';
import { RestError } from '../../errors/restError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { setCurrentTimeToFlag, shouldRefreshOrSync } from '../../util/refreshTimes.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import type { DateBucket } from '../query/searchMetadata.ts';
import { fetchItems } from './searchCalls.ts';

const timeKey = (period: string) => `${Constants.LAST_REFRESHED_DATE_BUCKETS}_${period}`;

const createError = (cause?: unknown) =>
  new VKCoreError(
    VKCoreErrorCode.DATE_BUCKETS_ELASTIC_QUERY_ERROR,
    'Error while fetching date buckets for period',
    cause,
  );

/** Returns the quarters of the company's accounting calendar for a period such as "CURR_NEXT_QTR_FSCL". */
export async function getDateBuckets(period: string): Promise<readonly DateBucket[] | null> {
  const store = WebStoreFactory.getLocalStore();
  const key = `${Constants.DATE_BUCKETS_DATA}_${period}`;
  const isDue = shouldRefreshOrSync(timeKey(period), Constants.DATE_BUCKETS_REFRESH_DAY_LIMIT);
  // Offline, an overdue list still serves. Online, a failed fetch rejects and doesn't fall back to
  // the stored list.
  if (isDue && isOnline()) {
    const buckets = await fetchDateBuckets(period);
    // An empty list is truthy and replaces the stored one. Null leaves it in place.
    if (buckets) store.set(key, JSON.stringify(buckets));
    return buckets;
  }
  const stored = store.get(key);
  if (!stored) throw createError();
  return JSON.parse(String(stored));
}

export async function fetchDateBuckets(period: string): Promise<readonly DateBucket[] | null> {
  try {
    const buckets = await fetchItems<DateBucket>(`dateBuckets?period=${encodeURIComponent(period)}&onlyData=true`);
    // Set only once a list has arrived, so that after a failure the period stays due and the next
    // call online asks again.
    if (buckets) setCurrentTimeToFlag(timeKey(period));
    return buckets ?? null;
  } catch (error) {
    // Errors without a response from the server pass through unchanged. The others are wrapped and
    // keep the original as their cause.
    if (!(error instanceof RestError) || !error.restResponse) throw error;
    if (error.isClientError()) VKCoreLogger.getLogger().error('Elastic error due to bad client side request ', error);
    throw createError(error);
  }
}

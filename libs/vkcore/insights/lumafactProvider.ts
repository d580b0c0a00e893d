/*
 * Gets company news from the service, and keeps the first page for each company on the device for
 * later reads. A remote read checks that the service is there, builds the query, and validates the
 * answer before storing or returning it. Local reads use only what earlier remote reads have
 * stored.
 */
import dayjs from 'dayjs';
import { withRecordsOr } from '../data/local/deviceRecords.ts';
import { getRequestHandler } from '../definition/serverAnswers.ts';
import { logged } from '../log/attempts.ts';
import { EnrichmentSignalRecord } from '../offline/descriptors/enrichmentSignalRecord.ts';
import { Runtime } from '../runtime/runtime.ts';
import { formatDate } from '../util/dates.ts';
import type { RecordValues } from '../util/values.ts';
import { bodyOf } from './bodyOf.ts';
import { requireService } from './serviceGuard.ts';

type CompanyId = string | number;

export const dayBefore = (days: number): string => formatDate(dayjs().subtract(days, 'day').toDate());

/**
 * Commas within an ID or tag are encoded, so only those between the values separate them.
 */
const toList = (values: readonly CompanyId[]) => values.map(encodeURIComponent).join(',');

/** Whether this is an answer of the service. Its answers always contain a list of entries, which may be empty. */
export const isNews = (answer: RecordValues | undefined): answer is RecordValues => Array.isArray(answer?.entries);

/** Company news from the enrichment service. */
export class LumafactProvider {
  static getInstance(): LumafactProvider {
    return Runtime.current.get(LumafactProvider);
  }

  /** Returns the stored first page, however old it is. */
  getLumafactLocal(companyId: CompanyId): Promise<RecordValues> {
    // The ID becomes text here as it does when a page is stored, so 7 and "7" find the same
    // record.
    return logged('Error performing local Lumafact fetch: ', () =>
      withRecordsOr({}, async (manager) => (await manager.getLumafact(String(companyId))).getSignalData()),
    );
  }

  async getLumafactDataRemote(
    companyIds: readonly CompanyId[],
    tags: readonly string[] = [],
    daysInPast = 90,
    offset = 0,
    limit = 50,
    sortDirection: 'asc' | 'desc' = 'desc',
  ): Promise<RecordValues> {
    // Runs before `logged`, so a failure of this check isn't logged as a failed search.
    requireService('Lumafact');
    return logged('Error performing remote Lumafact search: ', async () => {
      const query = [
        `companies=${toList(companyIds)}`,
        `after=${dayBefore(daysInPast)}`,
        `offset=${offset}`,
        `limit=${limit}`,
        `sort_direction=${sortDirection}`,
        ...(tags.length > 0 ? [`tags=${toList(tags)}`] : []),
      ];
      const handler = await getRequestHandler();
      const signalData = bodyOf(await handler.get(`${handler.getLumafactUrl()}?${query.join('&')}`));
      // A refused request ends here too. The result has no `entries`, which lets callers tell it
      // from a valid answer with an empty list. Nothing is stored, so the earlier page remains.
      if (!isNews(signalData)) return { total_count: 0 };
      // A record belongs to one company and holds its first page. A combined answer or a later
      // page would put the wrong entries there.
      if (companyIds.length === 1 && offset === 0) {
        const record = Object.assign(new EnrichmentSignalRecord(), { companyId: String(companyIds[0]), signalData });
        await withRecordsOr(undefined, (manager) => manager.addLumafact(record));
      }
      return signalData;
    });
  }
}

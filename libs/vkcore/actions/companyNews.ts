import { Constants } from '../constants/index.ts';
import type { CompanyNewsQuery } from '../insights/queries.ts';
import type { FunctionAction } from '../state/store.ts';
import { readDeviceThenServer } from './answers.ts';
import { getInsights } from './lazyServices.ts';
import { phaseAt } from './phases.ts';

interface CompanyNewsRequest {
  readonly lumafactQuery: CompanyNewsQuery;
  /**
   * True to ask only the server, because the device stores little news about multiple companies. The current news stays
   * until the server has answered.
   */
  readonly directRemote?: boolean;
}

/** Fetches news of one or more companies. Resolves when the device has answered. */
export const fetchLumafact = (
  key: string,
  { lumafactQuery, directRemote }: CompanyNewsRequest,
): FunctionAction<Promise<void>> =>
  readDeviceThenServer({
    phases: { local: phaseAt('FETCH_LUMAFACT', { key }), remote: phaseAt('FETCH_LUMAFACT_REMOTE', { key }) },
    readLocal: async () => (await getInsights()).readNews(lumafactQuery, Constants.DATA_FETCH_SOURCE_LOCAL),
    prepareRemote: async () => async () =>
      (await getInsights()).readNews(lumafactQuery, Constants.DATA_FETCH_SOURCE_REMOTE),
    only: directRemote ? 'remote' : undefined,
  });

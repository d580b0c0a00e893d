/*
 * Describes two reads of one company news query, from the device and from the server, and gives
 * `readInTurn` a phase for each, both with the caller's key.
 */
import { Constants } from '../../constants/index.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readInTurn } from './answers.ts';
import { type CompanyNewsQuery, readCompanyNews } from './hooks.ts';
import { phaseAt } from './phases.ts';

/** Fetches news of one or more companies. Resolves when the device has answered. */
export const fetchLumafact = (
  key: string,
  { lumafactQuery }: { readonly lumafactQuery: CompanyNewsQuery },
): FunctionAction<Promise<void>> =>
  readInTurn({
    phases: { local: phaseAt('FETCH_LUMAFACT', { key }), remote: phaseAt('FETCH_LUMAFACT_REMOTE', { key }) },
    readLocal: () => readCompanyNews.current(lumafactQuery, Constants.DATA_FETCH_SOURCE_LOCAL),
    // Preparing requests nothing yet: it resolves to a function, and the hook's `current` is
    // looked up only when that is called.
    prepareRemote: async () => () => readCompanyNews.current(lumafactQuery, Constants.DATA_FETCH_SOURCE_REMOTE),
  });

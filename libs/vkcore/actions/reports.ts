import type { ReportQuery } from '../insights/queries.ts';
import type { FunctionAction } from '../state/store.ts';
import { readOnce } from './answers.ts';
import { getInsights } from './lazyServices.ts';
import { phaseAt } from './phases.ts';

/** Fetches the rows of a report. Resolves when they are shown. */
export const fetchBIReport = (
  key: string,
  { biQuery }: { readonly biQuery: ReportQuery },
): FunctionAction<Promise<void>> =>
  readOnce(phaseAt('FETCH_BI_REPORT', { key }), async () => (await getInsights()).readReport(biQuery));

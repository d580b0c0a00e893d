import type { FunctionAction } from '../../state/store.ts';
import { readOnce } from './answers.ts';
import { type ReportQuery, readReport } from './hooks.ts';
import { phaseAt } from './phases.ts';

/** Fetches the rows of a report of the report service. Resolves when they are shown. */
export const fetchBIReport = (
  key: string,
  { biQuery }: { readonly biQuery: ReportQuery },
): FunctionAction<Promise<void>> => readOnce(phaseAt('FETCH_BI_REPORT', { key }), () => readReport.current(biQuery));

import type { ChartQuery } from '../../insights/queries.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readOnce } from '../answers.ts';
import { getInsights } from '../lazyServices.ts';
import { phaseAt } from '../phases.ts';

/** Fetches the chart of a report that is based on a saved search. Resolves when it's shown. */
export const fetchSSReport = (
  key: string,
  { biQuery }: { readonly biQuery: ChartQuery },
): FunctionAction<Promise<void>> =>
  readOnce(phaseAt('FETCH_BI_REPORT', { key }), async () => (await getInsights()).readChart(biQuery));

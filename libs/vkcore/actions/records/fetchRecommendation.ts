import type { RecommendationQuery } from '../../insights/queries.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readOnce } from '../answers.ts';
import { getInsights } from '../lazyServices.ts';
import { remotePhaseAt } from '../phases.ts';

/** Fetches the recommendations for a record. Resolves when they are shown. */
export const fetchRecommendation = (
  key: string,
  { recommendationQuery }: { readonly recommendationQuery: RecommendationQuery },
): FunctionAction<Promise<void>> =>
  readOnce(remotePhaseAt('FETCH_RECOMMENDATION', { key }), async () =>
    (await getInsights()).fetchRecommendations(recommendationQuery),
  );

import type { RecommendationFeedback } from '../../insights/queries.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { FunctionAction } from '../../state/store.ts';
import { getInsights } from '../lazyServices.ts';

/** Sends the user's rating of a recommendation. Never rejects, because the user isn't waiting for a result. */
export const submitRecommendationFeedback =
  (
    _key: string,
    { recommendationFeedbackState: feedback }: { readonly recommendationFeedbackState: RecommendationFeedback },
  ): FunctionAction<Promise<void>> =>
  async () => {
    try {
      await (await getInsights()).sendFeedback(feedback);
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to send feedback on a recommendation: ', error);
    }
  };

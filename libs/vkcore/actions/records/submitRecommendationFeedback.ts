import type { RecommendationFeedback } from '../../insights/queries.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { FunctionAction } from '../../state/store.ts';
import { getInsights } from '../lateServices.ts';

/** Tells the recommendation service what the user thinks of its work. Never rejects: the user did not ask for this. */
export const submitRecommendationFeedback =
  (
    _key: string,
    { recommendationFeedbackState: feedback }: { readonly recommendationFeedbackState: RecommendationFeedback },
  ): FunctionAction<Promise<void>> =>
  async () => {
    try {
      await (await getInsights()).sendFeedback(feedback);
    } catch (error) {
      VKCoreLogger.getLogger().error('The feedback on a recommendation could not be sent: ', error);
    }
  };

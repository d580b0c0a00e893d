import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';
import type { FunctionAction } from '../../../state/store.ts';
import { type RecommendationFeedback, sendRecommendationFeedback } from '../hooks.ts';

/** Tells the recommendation service what the user thinks of its work. Never rejects: the user did not ask for this. */
export const submitRecommendationFeedback =
  (
    _key: string,
    { recommendationFeedbackState: feedback }: { readonly recommendationFeedbackState: RecommendationFeedback },
  ): FunctionAction<Promise<void>> =>
  async () => {
    try {
      await sendRecommendationFeedback.current(feedback);
    } catch (error) {
      VKCoreLogger.getLogger().error('The feedback on a recommendation could not be sent: ', error);
    }
  };

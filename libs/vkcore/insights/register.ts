/*
 * Connects the insight hooks of the data actions with the functions that do their work, for one
 * runtime. Each hook gets a filling that picks its function from a module shared by all of them.
 */
import {
  fetchRecommendations,
  findDuplicates,
  readChart,
  readCompanyNews,
  readFeed,
  readReport,
  sendRecommendationFeedback,
} from '../data/actions/hooks.ts';
import { lazyFillings } from '../runtime/lazyFillings.ts';
import type { Runtime } from '../runtime/runtime.ts';

/** The providers are loaded when one of them is first asked. */
export function registerInsights(runtime: Runtime): void {
  // The import stands in a function, so registering the hooks doesn't load the module yet.
  const lazy = lazyFillings(runtime, () => import('./hookFillings.ts'));
  runtime.fill(
    readCompanyNews,
    lazy((all) => all.readNews),
  );
  runtime.fill(
    findDuplicates,
    lazy((all) => all.findDuplicates),
  );
  runtime.fill(
    fetchRecommendations,
    lazy((all) => all.fetchRecommendations),
  );
  runtime.fill(
    sendRecommendationFeedback,
    lazy((all) => all.sendFeedback),
  );
  runtime.fill(
    readReport,
    lazy((all) => all.readReport),
  );
  runtime.fill(
    readChart,
    lazy((all) => all.readChart),
  );
  runtime.fill(
    readFeed,
    lazy((all) => all.readFeed),
  );
}

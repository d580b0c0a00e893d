/*
 * Narrows the features of the global search to those whose object type the search service
 * supports, and offers them as features or as resource names. The default search service supports
 * nothing, so both lists are empty until another one is set.
 */
import type { FeatureDefinition } from './applicationDefinition.ts';
import { searchService } from './hooks.ts';
import { getRealTypeOfResource } from './resourceNames.ts';
import { FeatureDefinitionProvider } from './screens/featureDefinitionProvider.ts';

/** Returns the features that are part of the global search, and that the search service supports. */
export async function getGlobalSearchEnabledFeatures(): Promise<readonly FeatureDefinition[]> {
  const features = await FeatureDefinitionProvider.getInstance().getAllGlobalSearchFeatures();
  // The checks run concurrently, and a single rejection rejects the whole call.
  const areSupported = await Promise.all(
    features.map(({ featureRestResource }) =>
      searchService.current.supports(getRealTypeOfResource(featureRestResource)),
    ),
  );
  // Answers have the order of `features`, so the index matches: true, false, true keeps the first
  // and third.
  return features.filter((_, index) => areSupported[index]);
}

export async function getGlobalSearchEnabledResources(): Promise<readonly string[]> {
  return (await getGlobalSearchEnabledFeatures()).map(({ featureRestResource }) => featureRestResource);
}

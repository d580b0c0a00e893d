import type { FeatureDefinition } from './applicationDefinition.ts';
import { searchService } from './hooks.ts';
import { getRealTypeOfResource } from './resourceNames.ts';
import { FeatureDefinitionProvider } from './screens/featureDefinitionProvider.ts';

/** The features that a search over everything looks at, as far as the search service knows them. */
export async function getGlobalSearchEnabledFeatures(): Promise<readonly FeatureDefinition[]> {
  const features = await FeatureDefinitionProvider.getInstance().getAllGlobalSearchFeatures();
  const found = await Promise.all(
    features.map(({ featureRestResource }) => searchService.current.finds(getRealTypeOfResource(featureRestResource))),
  );
  return features.filter((_, index) => found[index]);
}

export async function getGlobalSearchEnabledResources(): Promise<readonly string[]> {
  return (await getGlobalSearchEnabledFeatures()).map(({ featureRestResource }) => featureRestResource);
}

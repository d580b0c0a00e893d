import { type ApplicationDefinition, applicationDefinition } from './applicationDefinition.ts';

/** Resources whose records are only created by the server's analyses. */
const analysisResources = ['salesSuggestions', 'lumafact', 'dataVisualizationConfigs'];

/** Returns the application definition of the basic variant, which has no suggestions, company news and reports. */
export function variantDefinition(): ApplicationDefinition {
  const definition = applicationDefinition();
  const layouts = definition.homePageCards.layouts.map((layout) => ({
    ...layout,
    cards: layout.cards.filter(({ resource }) => !analysisResources.includes(resource)),
  }));
  return {
    ...definition,
    applicationVersion: `${definition.applicationVersion}-vkp`,
    features: definition.features.filter(({ featureRestResource }) => !analysisResources.includes(featureRestResource)),
    homePageCards: { layouts },
  };
}

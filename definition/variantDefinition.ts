import { type ApplicationDefinition, applicationDefinition } from './applicationDefinition.ts';

/** Resources whose records are only created by the server's analyses. */
const analyses = ['salesSuggestions', 'lumafact', 'dataVisualizationConfigs'];

/** Returns the application definition of the basic variant, which has no suggestions, company news and reports. */
export function variantDefinition(): ApplicationDefinition {
  const definition = applicationDefinition();
  const layouts = definition.homePageCards.layouts.map((layout) => ({
    ...layout,
    cards: layout.cards.filter(({ resource }) => !analyses.includes(resource)),
  }));
  return {
    ...definition,
    applicationVersion: `${definition.applicationVersion}-vkp`,
    features: definition.features.filter(({ featureRestResource }) => !analyses.includes(featureRestResource)),
    homePageCards: { layouts },
  };
}

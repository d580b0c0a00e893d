import { type ApplicationDefinition, applicationDefinition } from './applicationDefinition.ts';

/** What only the server's analyses fill. */
const analyses = ['salesSuggestions', 'lumafact', 'dataVisualizationConfigs'];

/** The plain variant of the app: the same records, without suggestions, company news and reports. */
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

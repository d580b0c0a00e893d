import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { type ElementLayers, findInElement, findInLayer } from './elementLayers.ts';

const PREFIX = 'kx-thematicmap-';

/**
 * From the name that tests of applications use for a part of a map to the map's own. An element counts its markers as it was given
 * them; plain widgets name the data layer.
 */
export function locatorToSubId(locator: SubIdLocator, layers: ElementLayers | undefined): string | undefined {
  const { subId, dataLayer, index } = locator;
  if (subId === `${PREFIX}tooltip`) return 'tooltip';
  const [, kind] = /^kx-thematicmap-(area|marker|link)$/.exec(subId ?? '') ?? [];
  if (!kind || typeof index !== 'number') return subId;
  if (!layers) return `${String(dataLayer)}:${kind}[${index}]`;
  if (kind === 'area') return `adl1:area[${index}]`;
  const place = findInLayer(kind === 'marker' ? layers.markerLayers : layers.linkLayers, index);
  return place && `${place.layer}:${kind}[${place.index}]`;
}

/** Empty for a part that has no name of its own. */
export function subIdToLocator(subId: string, layers: ElementLayers | undefined): SubIdLocator {
  if (subId === 'tooltip') return { subId: `${PREFIX}tooltip` };
  const [, dataLayer = '', kind, digits] = /^(.+):(area|marker|link)\[(\d+)\]$/.exec(subId) ?? [];
  if (!kind) return {};
  const index = Number(digits);
  if (!layers) return { subId: `${PREFIX}${kind}`, dataLayer, index };
  const ownIndex =
    kind === 'area'
      ? index
      : findInElement(kind === 'marker' ? layers.markerLayers : layers.linkLayers, dataLayer, index);
  return { subId: `${PREFIX}${kind}`, index: ownIndex };
}

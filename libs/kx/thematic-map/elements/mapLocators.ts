import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { type ElementLayers, findInElement, findInLayer } from './elementLayers.ts';

const PREFIX = 'kx-thematicmap-';

/**
 * Converts a locator, which applications use in their tests, to the map's own id for a part. The index of a marker or
 * link is its position in the element's list, or in the data layer if there is no element.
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

/** Returns an empty locator if the part is unknown. */
export function subIdToLocator(subId: string, layers: ElementLayers | undefined): SubIdLocator {
  if (subId === 'tooltip') return { subId: `${PREFIX}tooltip` };
  const [, dataLayer = '', kind, digits] = /^(.+):(area|marker|link)\[(\d+)\]$/.exec(subId) ?? [];
  if (!kind) return {};
  const index = Number(digits);
  if (!layers) return { subId: `${PREFIX}${kind}`, dataLayer, index };
  const elementIndex =
    kind === 'area'
      ? index
      : findInElement(kind === 'marker' ? layers.markerLayers : layers.linkLayers, dataLayer, index);
  return { subId: `${PREFIX}${kind}`, index: elementIndex };
}

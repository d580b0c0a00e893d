import type { Id } from '../../plx/component/contract.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type {
  AreaLayerOptions,
  AreaOptions,
  DataLayerOptions,
  LinkOptions,
  MarkerOptions,
  PlaceOptions,
} from '../mapOptions.ts';

/** Ids of the element's two data sets: one for areas and the items in them, the other for items with coordinates. */
export const AREA_DATA = 'adl1';
export const POINT_DATA = 'pdl1';
export type LayerId = typeof AREA_DATA | typeof POINT_DATA;

const LAYERS: readonly LayerId[] = [AREA_DATA, POINT_DATA];

interface ElementData {
  readonly areas?: readonly AreaOptions[] | null | undefined;
  readonly markers?: readonly MarkerOptions[] | null | undefined;
  readonly links?: readonly LinkOptions[] | null | undefined;
  readonly selection?: readonly Id[] | null | undefined;
}

/** Data set of each marker or link. Undefined if the item can't be positioned. */
type LayersByIndex = readonly (LayerId | undefined)[];

export interface ElementLayers {
  readonly areaLayer: AreaLayerOptions;
  readonly pointDataLayer: DataLayerOptions;
  readonly markerLayers: LayersByIndex;
  readonly linkLayers: LayersByIndex;
  /** Splits the selected ids by data set. */
  split(selection: readonly Id[]): ReadonlyMap<LayerId, readonly Id[]>;
}

const hasValue = (value: unknown) => value !== undefined && value !== null;

function layerOfPlace({ location, x, y }: PlaceOptions): LayerId | undefined {
  if (location) return AREA_DATA;
  return hasValue(x) && hasValue(y) ? POINT_DATA : undefined;
}

/**
 * Sorts the data of an element into its two data sets. `common` contains the options for both sets, `areaOptions` those
 * for the areas.
 */
export function sortIntoLayers(
  { areas, markers, links, selection }: ElementData,
  common: DataLayerOptions,
  areaOptions: AreaLayerOptions & Pick<DataLayerOptions, 'isolatedItem'>,
): ElementLayers {
  const layerOfId = new KeyMap<Id, LayerId>();
  const markerLayers = (markers ?? []).map(layerOfPlace);
  for (const [index, { id }] of (markers ?? []).entries()) {
    const layer = markerLayers[index];
    if (layer && hasValue(id)) layerOfId.set(id, layer);
  }
  for (const { id } of areas ?? []) if (hasValue(id)) layerOfId.set(id, AREA_DATA);
  const linkLayers = (links ?? []).map(({ startLocation: start }) => {
    if (!start) return undefined;
    return layerOfPlace(start) ?? (hasValue(start.id) ? (layerOfId.get(start.id) ?? POINT_DATA) : undefined);
  });
  for (const [index, { id }] of (links ?? []).entries()) {
    const layer = linkLayers[index];
    if (layer && hasValue(id) && !layerOfId.has(id)) layerOfId.set(id, layer);
  }
  // Selected ids without an item must not get lost, so the area data keeps them.
  const idsOf = (layer: LayerId, ids: readonly Id[]) => ids.filter((id) => (layerOfId.get(id) ?? AREA_DATA) === layer);
  const split = (ids: readonly Id[]) => new Map(LAYERS.map((layer) => [layer, idsOf(layer, ids)] as const));
  const selected = split(selection ?? []);
  const itemsOf = (layer: LayerId): DataLayerOptions => ({
    ...common,
    id: layer,
    _comparedValues: (markers ?? []).map(({ value }) => value),
    markers: (markers ?? []).filter((_, index) => markerLayers[index] === layer),
    links: (links ?? []).filter((_, index) => linkLayers[index] === layer),
    selection: selected.get(layer) ?? [],
  });
  const { isolatedItem, ...areaLayer } = areaOptions;
  const areaDataLayer = { ...itemsOf(AREA_DATA), areas: areas ?? [], ...(hasValue(isolatedItem) && { isolatedItem }) };
  return {
    areaLayer: { ...areaLayer, areaDataLayer },
    pointDataLayer: itemsOf(POINT_DATA),
    markerLayers,
    linkLayers,
    split,
  };
}

/** Returns the data set of the item at `index` in the element's list, and the item's index in that set. */
export function findInLayer(layers: LayersByIndex, index: number): { layer: LayerId; index: number } | undefined {
  const layer = layers[index];
  return layer && { layer, index: layers.slice(0, index).filter((each) => each === layer).length };
}

/** Returns the index in the element's list, as the reverse of `findInLayer`. */
export function findInElement(layers: LayersByIndex, layer: string, index: number): number {
  const places = [...layers.entries()].filter(([, each]) => each === layer);
  return places[index]?.[0] ?? -1;
}

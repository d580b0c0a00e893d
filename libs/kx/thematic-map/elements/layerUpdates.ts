import { compareValues } from '../../kernel/equality.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import type { AreaLayerOptions, DataLayerOptions } from '../mapOptions.ts';

/** Data that can be redrawn without the rest of the map. */
export interface LayerUpdate {
  readonly options: DataLayerOptions;
  readonly isAreaData: boolean;
}

/** Whether both layers isolate the same item. An isolated item affects the whole map, not only its layer. */
const haveSameIsolation = (one: DataLayerOptions | null | undefined, other: DataLayerOptions | null | undefined) =>
  compareValues(one?.isolatedItem, other?.isolatedItem) && one?.id === other?.id;

/**
 * Returns the data of the first area layer if nothing else has changed, otherwise undefined. Ignores all other area
 * layers, which are never drawn.
 */
export function findAreaDataUpdates(
  [before]: readonly AreaLayerOptions[],
  [after]: readonly AreaLayerOptions[],
): readonly LayerUpdate[] | undefined {
  if (!before || !after) return undefined;
  const { areaDataLayer: oldData, ...oldOptions } = before;
  const { areaDataLayer: data, ...newOptions } = after;
  const isSame =
    Object.keys({ ...oldOptions, ...newOptions }).every(
      (key) => Reflect.get(oldOptions, key) === Reflect.get(newOptions, key),
    ) && haveSameIsolation(oldData, data);
  if (!isSame || !oldData || !data || compareValues(oldData, data)) return undefined;
  return [{ options: data, isAreaData: true }];
}

export function findPointDataUpdates(
  before: readonly DataLayerOptions[],
  after: readonly DataLayerOptions[],
): readonly LayerUpdate[] | undefined {
  if (before.length !== after.length || !before.every((layer, index) => layer.id === after[index]?.id))
    return undefined;
  const changed = after.filter((layer, index) => !compareValues(layer, before[index]));
  return changed.length > 0 ? changed.map((options) => ({ options, isAreaData: false })) : undefined;
}

/** Whether links of this layer end at another layer's data, and have to move with it. */
export function hasEndsElsewhere({ areas = [], markers = [], links = [] }: DataLayerOptions): boolean {
  const ownIds = new KeyAwareSet([...areas, ...markers].map(({ id }) => id));
  const ends = links.flatMap(({ startLocation, endLocation }) => [startLocation?.id, endLocation?.id]);
  return ends.some((id) => id !== undefined && id !== null && !ownIds.has(id));
}

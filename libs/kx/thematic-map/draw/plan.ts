import { JsonUtils } from '../../plx/util/jsonUtils.ts';
import type { ThematicMapAreaLayer } from '../areaLayer.ts';
import type { AreaLook } from '../areaLook.ts';
import type { MapView } from '../items/view.ts';
import type { AreaLayerOptions, ItemOptions, MapStyleDefaults } from '../mapOptions.ts';
import type { MapSource } from '../mapSource.ts';
import type { MapPanes } from '../panes.ts';

/** Everything that the drawing functions need to know about a map. */
export interface MapPlan {
  readonly view: MapView;
  readonly source: MapSource;
  readonly panes: MapPanes;
  readonly layer: ThematicMapAreaLayer;
  readonly options: AreaLayerOptions;
  readonly look: AreaLook;
  readonly styles: MapStyleDefaults;
  /** Returns the length of the map's shorter side, in the units of the map. */
  getSide(): number;
}

/** Returns the name of an area or city. Counties and cities have no short name. */
export function getAreaName({ source, options }: MapPlan, id: string): string | undefined {
  const [short, long] = (Object.hasOwn(source.labels, id) ? source.labels[id] : undefined) ?? [];
  return options.labelType === 'long' ? long : (short ?? long);
}

/**
 * Merges an item's own values with the defaults for such items. Doesn't copy `_itemData`, which belongs to the
 * application.
 */
export const withDefaults = <Item extends ItemOptions>(item: Item, defaults: Item | undefined): Item =>
  JsonUtils.merge(item, defaults ?? item, { _itemData: true, startLocation: true, endLocation: true });

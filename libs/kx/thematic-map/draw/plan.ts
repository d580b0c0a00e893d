import { JsonUtils } from '../../plx/util/jsonUtils.ts';
import type { ThematicMapAreaLayer } from '../areaLayer.ts';
import type { AreaLook } from '../areaLook.ts';
import type { MapView } from '../items/view.ts';
import type { AreaLayerOptions, ItemOptions, MapStyleDefaults } from '../mapOptions.ts';
import type { MapSource } from '../mapSource.ts';
import type { MapPanes } from '../panes.ts';

/** What all that is drawn on one map depends on. */
export interface MapPlan {
  readonly view: MapView;
  readonly source: MapSource;
  readonly panes: MapPanes;
  readonly layer: ThematicMapAreaLayer;
  readonly options: AreaLayerOptions;
  readonly look: AreaLook;
  readonly styles: MapStyleDefaults;
  /** The smaller side of the map, in its own units. */
  getSide(): number;
}

/** The short name is missing for counties and cities. */
export function getAreaName({ source, options }: MapPlan, id: string): string | undefined {
  const [short, long] = (Object.hasOwn(source.labels, id) ? source.labels[id] : undefined) ?? [];
  return options.labelType === 'long' ? long : (short ?? long);
}

/** The item's own values over those that all of its kind have. Its row belongs to the application. */
export const withDefaults = <Item extends ItemOptions>(item: Item, defaults: Item | undefined): Item =>
  JsonUtils.merge(item, defaults ?? item, { _itemData: true, startLocation: true, endLocation: true });

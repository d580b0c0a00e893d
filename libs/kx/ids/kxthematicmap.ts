export { KxThematicMap, type KxThematicMapElement } from '../thematic-map/elements/kxThematicMap.ts';
export { kxThematicMap } from '../thematic-map/elements/mapProperties.ts';
export type { GeoJson, MapProvider } from '../thematic-map/geoJson.ts';
export type {
  AreaLayerOptions,
  AreaOptions,
  DataLayerOptions,
  LinkOptions,
  MarkerOptions,
  ThematicMapOptions,
} from '../thematic-map/mapOptions.ts';

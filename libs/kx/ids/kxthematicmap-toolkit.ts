export { PlxBaseMapManager } from '../thematic-map/baseMapManager.ts';
export { MapProjections } from '../thematic-map/projections.ts';
export { ThematicMap } from '../thematic-map/thematicMap.ts';

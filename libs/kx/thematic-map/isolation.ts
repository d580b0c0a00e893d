/*
 * Reduces a picture to a single data area, if a layer's isolatedItem matches one. The base areas
 * and their labels are hidden, while other data areas, and markers and links outside the outline,
 * are removed from their layers. Without a match or an outline, the picture stays as it is.
 */
import { compareValues } from '../kernel/equality.ts';
import type { Point } from '../plx/geom/point.ts';
import type { ThematicMapDataArea } from './items/dataArea.ts';
import type { MapItem } from './items/mapItem.ts';
import type { MapPicture } from './mapPicture.ts';
import type { MapSource } from './mapSource.ts';

function findIsolated(picture: MapPicture): ThematicMapDataArea | undefined {
  for (const layer of picture.dataLayers) {
    const { isolatedItem: id } = layer.getOptions();
    const found = id === undefined ? undefined : layer.areas.find((area) => compareValues(area.getId(), id));
    if (found) return found;
  }
  return undefined;
}

/** If an area is to be shown alone, removes everything that isn't inside it. */
export function isolate(picture: MapPicture, { areas }: MapSource): void {
  const isolated = findIsolated(picture);
  const outline = isolated && areas[isolated.getPlace().location ?? ''];
  // One pixel is enough, because isPointInPath tests the geometry of the path and nothing is
  // drawn.
  const surface = outline && new OffscreenCanvas(1, 1).getContext('2d');
  if (!surface) return;
  const shape = new Path2D(outline);
  const isInside = ({ x, y }: Point) => surface.isPointInPath(shape, x, y);
  for (const id of Object.keys(areas)) {
    picture.areaLayer.setAreaRendered(id, false);
    picture.areaLayer.setLabelRendered(id, false);
  }
  for (const { areas: dataAreas, markers, links } of picture.dataLayers) {
    // Compares objects, not ids, so an area with the same id in another layer is removed too.
    keepOnly(dataAreas, (area) => area === isolated);
    keepOnly(markers, (marker) => isInside(marker.getCenter()));
    keepOnly(links, (link) => isInside(link.getStartPoint()) && isInside(link.getEndPoint()));
  }
}

function keepOnly<Item extends MapItem>(items: Item[], isKept: (item: Item) => boolean): void {
  // The filter builds a separate list, so splicing the layer's own array doesn't skip items.
  for (const item of items.filter((each) => !isKept(each))) {
    items.splice(items.indexOf(item), 1);
    item.remove();
  }
}

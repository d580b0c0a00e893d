/*
 * Holds the result of drawing one set of options: the panes, the area layer and the data layers.
 * The parser fills and changes `dataLayers` in place, and the lists of items are collected from it
 * at each call, so they reflect a replaced layer at once. When the map moves, `showAt` passes the
 * new matrix on to the panes, markers and labels.
 */
import type { Matrix } from '../plx/geom/matrix.ts';
import type { ThematicMapAreaLayer } from './areaLayer.ts';
import type { ThematicMapDataLayer } from './dataLayer.ts';
import type { ThematicMapAreaLabel } from './items/areaLabel.ts';
import type { ThematicMapDataArea } from './items/dataArea.ts';
import type { ThematicMapDataItem } from './items/dataItem.ts';
import type { ThematicMapDataLink } from './items/dataLink.ts';
import type { MapItem } from './items/mapItem.ts';
import type { MapPanes } from './panes.ts';

/** Everything that is drawn for one set of options. */
export class MapPicture {
  /** In drawing order. */
  readonly dataLayers: ThematicMapDataLayer[] = [];

  constructor(
    readonly panes: MapPanes,
    readonly areaLayer: ThematicMapAreaLayer,
  ) {}

  getNavigableAreas(): readonly ThematicMapDataArea[] {
    return this.dataLayers.flatMap(({ areas }) => areas);
  }

  /**
   * Contains images too, because the parser stores them with the markers.
   */
  getNavigableMarkers(): readonly ThematicMapDataItem[] {
    return this.dataLayers.flatMap(({ markers }) => markers);
  }

  getNavigableLinks(): readonly ThematicMapDataLink[] {
    return this.dataLayers.flatMap(({ links }) => links);
  }

  getItems(): readonly MapItem[] {
    return this.dataLayers.flatMap((layer) => layer.getItems());
  }

  /**
   * Aligns the markers, labels and links with the areas. Called for every frame of a movement, so nothing is redrawn.
   */
  showAt(matrix: Matrix, markerScale: number): void {
    // The horizontal scale of the matrix serves as the zoom. With `matrix.a` at 2 and a marker
    // scale of 1, markers get zoom 2 for their position but keep scale 1, while the labels get
    // just the 2.
    this.panes.alignWithAreas(matrix);
    const position = { zoom: matrix.a, scale: markerScale };
    for (const marker of this.getNavigableMarkers()) marker.placeAt(position);
    for (const label of this.#getAreaLabels()) label.update(matrix.a);
  }

  /**
   * Joins the names of the map's own areas with those of the data areas. Data areas without a
   * label are skipped.
   */
  *#getAreaLabels(): Iterable<ThematicMapAreaLabel> {
    yield* this.areaLayer.labels.values();
    for (const area of this.getNavigableAreas()) {
      const label = area.getAreaLabel();
      if (label) yield label;
    }
  }
}

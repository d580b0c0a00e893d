/*
 * Turns the options into a drawn map. It opens the source of the outlines, adds the panes to the
 * stage, draws the areas and then the data layers on them, and finally applies the isolation of a
 * single area. The stage and the plan are kept, so that one data layer can later be replaced
 * without drawing the rest again. Both routes go through `ParseDataLayers`, which adds finished
 * layers to the picture.
 */
import type { Id } from '../plx/component/contract.ts';
import type { Container } from '../plx/scene/container.ts';
import { KeyMap } from '../providers/keys/keyMap.ts';
import { ThematicMapAreaLayer } from './areaLayer.ts';
import { readAreaLook } from './areaLook.ts';
import { ThematicMapDataLayer } from './dataLayer.ts';
import { createDataArea, drawAreas } from './draw/areas.ts';
import { createLink } from './draw/links.ts';
import { createImage, createMarker } from './draw/markers.ts';
import type { MapPlan } from './draw/plan.ts';
import { containsGeoJson } from './geoJson.ts';
import { isolate } from './isolation.ts';
import { calcBubbleSizes } from './items/bubbleSizes.ts';
import type { MapItem } from './items/mapItem.ts';
import type { MapView } from './items/view.ts';
import type { ThematicMapDefaults } from './mapDefaults.ts';
import type { DataLayerOptions, PlaceOptions, ThematicMapOptions } from './mapOptions.ts';
import { MapPicture } from './mapPicture.ts';
import { type MapSource, openBaseMap, openMapProvider } from './mapSource.ts';
import { MapPanes } from './panes.ts';

/**
 * What the caller provides for drawing. The parser keeps it, because a later `updateLayer` reads
 * the same view, defaults and size again.
 */
interface Stage {
  readonly view: MapView;
  readonly defaults: ThematicMapDefaults;
  /** Size of the canvas without its padding. */
  readonly size: { readonly width: number; readonly height: number };
  /** Contains the areas. `overlay` contains everything that is drawn in front of them. */
  readonly background: Container;
  readonly overlay: Container;
}

/**
 * Outlines from the application win over a base map. A base map needs both its name and the layer
 * of the first area layer: `basemap` "europe" with an empty `areaLayers` gives undefined, and then
 * no map is drawn.
 */
function openSource({ mapProvider, basemap, areaLayers }: ThematicMapOptions): MapSource | undefined {
  if (containsGeoJson(mapProvider)) return openMapProvider(mapProvider);
  const layer = areaLayers?.[0]?.layer;
  return basemap && layer ? openBaseMap(basemap, layer) : undefined;
}

/** Draws a map with its data. */
export class ThematicMapJsonParser {
  readonly picture: MapPicture;
  readonly #stage: Stage;
  /**
   * Shared by everything that is drawn for this map, so items of a replaced layer land in the same
   * panes and use the same source as the first ones.
   */
  readonly #plan: MapPlan;

  /**
   * Private because an instance makes sense only after `parse` has found a source and drawn the
   * areas of the plan.
   */
  private constructor(stage: Stage, plan: MapPlan) {
    this.#stage = stage;
    this.#plan = plan;
    this.picture = new MapPicture(plan.panes, plan.layer);
  }

  /** Undefined if the options don't contain a map. */
  static parse(stage: Stage, options: ThematicMapOptions): ThematicMapJsonParser | undefined {
    // Checked before the panes are created, so that options without a map leave the stage
    // untouched.
    const source = openSource(options);
    if (!source) return undefined;
    const { view, defaults } = stage;
    // Only the first area layer counts. The empty object lets a map provider work without any area
    // layer, since the defaults then fill in the label options.
    const [areaLayer = {}] = options.areaLayers ?? [];
    const layerOptions = defaults.calcAreaLayerOptions(areaLayer, view.getCtx().isCustomElement());
    const panes = new MapPanes(view.getCtx());
    stage.background.addChild(panes.background);
    stage.overlay.addChild(panes.overlay);
    let side: number | undefined;
    const plan: MapPlan = {
      ...{ view, source, panes, options: layerOptions },
      layer: new ThematicMapAreaLayer(layerOptions.layer ?? '', panes, view.touchedElements),
      look: readAreaLook(layerOptions, options.styleDefaults),
      styles: options.styleDefaults ?? {},
      // Shorter side of the background, measured at the first call and then kept. If the
      // background is 600 by 400 at that time, each later call returns 400, even if the dimensions
      // change. It's a function because the background has no areas yet when the plan is created.
      getSide() {
        const { w, h } = panes.background.getDimensions();
        side ??= Math.min(w, h);
        return side;
      },
    };
    drawAreas(plan);
    const parser = new ThematicMapJsonParser(stage, plan);
    const { areaDataLayer, pointDataLayers = [] } = layerOptions;
    const name = plan.layer.name;
    // This order becomes the order of the layers in the picture: area data, then the point layers
    // of the area layer, then those of the map. Only the area data gets a layer name, which marks
    // it as such from here on.
    parser.ParseDataLayers([
      ...(areaDataLayer ? [parser.#createLayer(areaDataLayer, name)] : []),
      ...[...pointDataLayers, ...(options.pointDataLayers ?? [])].map((layer) => parser.#createLayer(layer)),
    ]);
    isolate(parser.picture, source);
    return parser;
  }

  /**
   * Draws a data layer that replaces the one with the same id. Returns both, since the caller has to remove the old
   * items.
   */
  updateLayer(
    options: DataLayerOptions,
    isAreaData: boolean,
  ): { readonly old: ThematicMapDataLayer | undefined; readonly next: ThematicMapDataLayer } {
    // This is the picture's own array, so the `splice` below takes the old layer out of the
    // picture at once.
    const { dataLayers } = this.picture;
    const next = this.#createLayer(options, isAreaData ? this.#plan.layer.name : undefined);
    // Both the kind and the id must match. A point layer with the id "a" therefore doesn't replace
    // an area layer with the id "a". Without a match, `old` is undefined and the new layer is just
    // added.
    const index = dataLayers.findIndex(
      (layer) => (layer.areaLayerName !== undefined) === isAreaData && layer.getId() === next.getId(),
    );
    const [old] = index < 0 ? [] : dataLayers.splice(index, 1);
    // Must come before the new layer is drawn. The old layer has already left the picture, so new
    // links can't find its items either.
    if (old && isAreaData) this.#restoreMapAreas(old, next.getOptions());
    this.ParseDataLayers([next]);
    isolate(this.picture, this.#plan.source);
    return { old, next };
  }

  /** Shows the map's own areas and names again, unless the new data replaces them too. */
  #restoreMapAreas(old: ThematicMapDataLayer, { areas = [], markers = [], images = [] }: DataLayerOptions): void {
    const { layer } = this.#plan;
    const locationsOf = (items: readonly PlaceOptions[]) => new Set(items.map(({ location }) => location));
    // Areas and names are treated separately, because a marker or image takes the place of a name
    // but not of an area. If the old data had areas FR and DE, and the new data has an area DE and
    // a marker at FR, the map's area FR is shown again but its name isn't.
    const [areaLocations, labelledLocations] = [locationsOf(areas), locationsOf([...areas, ...markers, ...images])];
    for (const location of locationsOf(old.areas.map((area) => area.getPlace()))) {
      if (location && !areaLocations.has(location)) layer.setAreaRendered(location, true);
    }
    // Images are among the old markers too, so their names are restored here as well. Items placed
    // by coordinates have no location and are skipped.
    for (const location of locationsOf([...old.areas, ...old.markers].map((item) => item.getPlace()))) {
      if (location && !labelledLocations.has(location)) layer.setLabelRendered(location, true);
    }
  }

  /** Draws links last, since they can end at items of any layer. */
  ParseDataLayers(layers: readonly ThematicMapDataLayer[]): void {
    for (const layer of layers) {
      this.#drawItems(layer);
      this.picture.dataLayers.push(layer);
    }
    // Built after all given layers are drawn, and from the whole picture. A link in a replaced
    // layer can thus end at an item of a layer that wasn't redrawn.
    const items = new KeyMap<Id, MapItem>();
    for (const item of [...this.picture.getNavigableAreas(), ...this.picture.getNavigableMarkers()]) {
      items.set(item.getId(), item);
    }
    for (const layer of layers) {
      for (const options of layer.getOptions().links ?? []) {
        const link = createLink(this.#plan, layer, options, (id) => items.get(id));
        if (link) layer.links.push(link);
      }
      for (const item of layer.getItems()) item.updateAriaLabel();
    }
  }

  /**
   * Without an `areaLayerName`, the layer counts as point data. `updateLayer` and `#drawItems`
   * both tell the two kinds apart by whether the name is undefined.
   */
  #createLayer(options: DataLayerOptions, areaLayerName?: string): ThematicMapDataLayer {
    const { view, defaults } = this.#stage;
    return new ThematicMapDataLayer(view, defaults.calcDataLayerOptions(options), areaLayerName);
  }

  #drawItems(layer: ThematicMapDataLayer): void {
    const { areas = [], markers = [], images = [], _comparedValues } = layer.getOptions();
    // Areas in the options of a point layer are ignored. An item that can't be created is left out
    // of the layer.
    for (const options of layer.areaLayerName === undefined ? [] : areas) {
      const area = createDataArea(this.#plan, layer, options);
      if (area) layer.areas.push(area);
    }
    // Keeps one entry per marker, even without a value, so that `sizes[index]` belongs to the
    // marker with the same index.
    const values = markers.map(({ value }) => value);
    const sizes = calcBubbleSizes(values, this.#stage.size, _comparedValues);
    for (const [index, options] of markers.entries()) {
      const marker = createMarker(this.#plan, layer, options, sizes[index]);
      if (marker) layer.markers.push(marker);
    }
    // Images join the markers, so they take part in keyboard navigation and in `showAt` in the
    // same way.
    for (const options of images) {
      const image = createImage(this.#plan, layer, options);
      if (image) layer.markers.push(image);
    }
  }
}

/*
 * Connects the drawing component to the widget framework, for the element and for plain widgets;
 * `host` is set only for the element. A changed option first passes `_setOptions`, which notes
 * whether single data layers can be updated. `_Render` then waits for base map files if some are
 * needed, and either updates those layers or draws everything from options that `#prepare` has
 * completed. Selections travel back through `_HandleEvent`. An element's flat lists are sorted
 * into the same layers that plain widgets have, and `#layers` keeps the result for selections and
 * locators.
 */
import './thematicMap.css';
import './itemElements.ts';
import type { ElementOf } from '../../elements/element.ts';
import { compareValues } from '../../kernel/equality.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { Logger } from '../../kernel/logger.ts';
import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';
import {
  type ChildStyleClasses,
  type DataConfigs,
  PlxBaseComponent,
  type RendererOption,
  StyleProcessor,
} from '../../plx/base/index.ts';
import type { ComponentEvent, EventCallback, Id } from '../../plx/component/contract.ts';
import { renderEmptyText } from '../../plx/component/emptyText.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { MultilineText } from '../../plx/text/multilineText.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { PlxBaseMapManager } from '../baseMapManager.ts';
import type { AreaPaths } from '../baseMapRecord.ts';
import type { ContentRequest, ItemState } from '../items/itemState.ts';
import type { AreaLayerOptions, AreaOptions, DataLayerOptions, LinkOptions, MarkerOptions } from '../mapOptions.ts';
import { ThematicMap } from '../thematicMap.ts';
import { baseMapFiles, CITIES } from './baseMapFiles.ts';
import { AREA_DATA, type ElementLayers, POINT_DATA, sortIntoLayers } from './elementLayers.ts';
import { findAreaDataUpdates, findPointDataUpdates, hasEndsElsewhere, type LayerUpdate } from './layerUpdates.ts';
import { locatorToSubId, subIdToLocator } from './mapLocators.ts';
import { kxThematicMap, type Renderer } from './mapProperties.ts';

/**
 * Options of `<kx-thematic-map>`, and of plain widgets, which are created on any other element. Plain widgets can draw
 * base maps. Their data is divided into layers, and their selection has a list of ids for each layer.
 */
type Options = Omit<OptionsOf<typeof kxThematicMap>, 'selection'> & {
  selection?: readonly Id[] | Readonly<Record<string, readonly Id[]>> | null;
  basemap?: string;
  areaLayers?: readonly AreaLayerOptions[];
  pointDataLayers?: readonly DataLayerOptions[];
  animationOnMapChange?: 'auto' | 'none';
};

/**
 * The lists in one data layer. `_GetComponentNoClonePaths` uses this for the element's own lists
 * and for each place where a plain widget can have a data layer.
 */
const ITEMS: NoClonePaths = { areas: true, markers: true, images: true, links: true };

const rendererOptions = ['renderer', 'hoverRenderer', 'selectionRenderer', 'focusRenderer'] as const;

/**
 * Applications can pass any context to the public `renderDefault` methods, so the state is checked
 * when they run.
 */
const isState = (value: unknown): value is ItemState => isPlainRecord(value) && 'hovered' in value;
/**
 * Only the context is passed on. Anything but a function becomes null, which stands for "no
 * renderer".
 */
const toRenderer = (value: unknown): Renderer | null =>
  typeof value === 'function' ? (context) => value(context) : null;
const isList = <Item>(value: unknown): value is readonly Item[] => Array.isArray(value);
/**
 * Lets the code below treat null, undefined and values of a wrong type as an empty list.
 */
const toList = <Item>(value: unknown): readonly Item[] => (isList<Item>(value) ? value : []);

/**
 * Base map, layer and locale, in the order in which both `load` and `retry` take them.
 */
type BaseMapLayer = Parameters<typeof baseMapFiles.load>;

/** Whether any item is located in a city. Cities are in a separate file, which few maps need. */
function hasItemsInCities({ markers = [], images = [], links = [] }: DataLayerOptions, areas: AreaPaths): boolean {
  const ends = links.flatMap(({ startLocation, endLocation }) => [startLocation, endLocation]);
  // A location that isn't an area is taken for a city. If the areas are only "AF", a marker at
  // "AF" needs no cities, but one at "tunis" does. `hasOwn` keeps a location such as "toString"
  // from passing as an area.
  return [...markers, ...images, ...ends].some((place) => place?.location && !Object.hasOwn(areas, place.location));
}

/**
 * Shows areas, markers and links on a map that the application provides. Plain widgets can also use the framework's
 * base maps.
 */
export class KxThematicMap extends PlxBaseComponent<Options, ThematicMap> {
  static override readonly widgetName = 'kxThematicMap';
  static override readonly defaults = kxThematicMap.defaults;

  /** Data of the element, as sorted for the last drawing. */
  #layers: ElementLayers | undefined;
  /**
   * Layers that the next render can draw on their own. If empty, it draws the whole map. The list
   * survives while a render waits for files, unless another option is set in the meantime.
   */
  #updates: readonly LayerUpdate[] = [];
  /** Request for the base map that the latest render waits for. */
  #pendingMap: Promise<unknown> | undefined;
  /** Shown instead of the first map if it fails to load. */
  #errorText: MultilineText | undefined;

  /** Renderers call these methods with their context, to add the map's default effects. */
  renderDefaultHover(context: PlainRecord): void {
    // All three methods do the same. The `state` in the context determines the effect, not the
    // name of the method.
    this.#renderDefault(context);
  }

  renderDefaultSelection(context: PlainRecord): void {
    this.#renderDefault(context);
  }

  renderDefaultFocus(context: PlainRecord): void {
    this.#renderDefault(context);
  }

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): ThematicMap {
    return new ThematicMap(context, callback);
  }

  protected override _GetComponentStyleClasses(): readonly string[] {
    return [...super._GetComponentStyleClasses(), 'kx-thematicmap'];
  }

  protected override _GetChildStyleClasses(): ChildStyleClasses {
    // Example: `styleOption('linkDefaults/color')` yields the path
    // "styleDefaults/linkDefaults/color" and the property "background-color".
    const styleOption = (path: string, property = 'background-color') => ({ path: `styleDefaults/${path}`, property });
    return {
      ...super._GetChildStyleClasses(),
      'kx-thematicmap-area': [
        styleOption('_areaStyle/backgroundColor'),
        styleOption('_areaStyle/borderColor', 'border-top-color'),
        styleOption('dataAreaDefaults/borderColor', 'border-top-color'),
        styleOption('labelStyle', StyleProcessor.TEXT),
      ],
      'kx-thematicmap-marker': [
        styleOption('dataMarkerDefaults/color'),
        styleOption('dataMarkerDefaults/borderColor', 'border-top-color'),
        styleOption('dataMarkerDefaults/labelStyle', StyleProcessor.TEXT),
      ],
      'kx-thematicmap-link': styleOption('linkDefaults/color'),
      'kx-thematicmap-hover': [
        styleOption('dataAreaDefaults/hoverColor'),
        styleOption('dataAreaDefaults/selectedInnerColor'),
        styleOption('linkDefaults/_hoverColor'),
      ],
      'kx-thematicmap-selected': [
        styleOption('dataAreaDefaults/selectedOuterColor'),
        styleOption('linkDefaults/_selectedColor'),
      ],
    };
  }

  protected override _GetComponentDeferredDataPaths(): Readonly<Record<string, readonly string[]>> {
    return { root: ['areas', 'markers', 'links', 'areaData', 'markerData', 'linkData'] };
  }

  protected override _GetRecordLists(): Readonly<Record<string, string>> {
    return { areas: 'kx-thematic-map-area', markers: 'kx-thematic-map-marker', links: 'kx-thematic-map-link' };
  }

  protected override _GetSimpleDataProviderConfigs(): DataConfigs {
    // Example: "area" leads to the slot "areaTemplate", the tag "kx-thematic-map-area" and the
    // result list "areas". `#sortData` reads that list, so it needn't know whether items come from
    // a data provider or directly from the application.
    const configFor = (kind: 'area' | 'marker' | 'link') => ({
      templateName: `${kind}Template`,
      templateElementName: `kx-thematic-map-${kind}`,
      resultPath: `${kind}s`,
    });
    return { areaData: configFor('area'), markerData: configFor('marker'), linkData: configFor('link') };
  }

  protected override _GetComponentNoClonePaths(): NoClonePaths {
    const areaLayers = { areaDataLayer: ITEMS, pointDataLayers: ITEMS };
    return { ...super._GetComponentNoClonePaths(), ...ITEMS, mapProvider: true, areaLayers, pointDataLayers: ITEMS };
  }

  protected override _GetComponentRendererOptions(): readonly RendererOption[] {
    return [
      ...rendererOptions.map((path) => ({ path, slot: 'markerContentTemplate' })),
      { path: 'tooltip/renderer', slot: 'tooltipTemplate' },
    ];
  }

  protected override _FixCustomRenderers(options: PlainRecord): void {
    const { tooltip } = options;
    const render = isPlainRecord(tooltip) ? toRenderer(tooltip.renderer) : null;
    // Elements get the default tooltip here and plain widgets in `#prepare`, which uses an
    // element's renderer as it finds it.
    if (this.host && render) options.tooltip = { renderer: this.#addDefaultTooltip(render) };
    super._FixCustomRenderers(options);
  }

  protected override _WrapInlineTemplateRenderer(render: Renderer, slot: string, path: string): Renderer | null {
    const template = this._TemplateHandler.getTemplate(slot);
    // "hoverRenderer" gives "hover". The plain "renderer" and "tooltip/renderer" give nothing, so
    // their templates never add a default effect.
    const kind = /^(hover|selection|focus)Renderer$/.exec(path)?.[1];
    if (!template || !kind || !this._TemplateHandler.getDataSetBoolean(template, `kx-default-${kind}`)) return render;
    // The template asked for the default effect with its data attribute. It's applied first, then
    // the template's own content is rendered.
    return (context) => {
      this.#renderDefault(context);
      return render(context);
    };
  }

  protected override _ProcessOptions(): void {
    super._ProcessOptions();
    // Code that only has the options can use this to get the context for a renderer from the
    // widget.
    this.store.write('_contextHandler', (request: ContentRequest) => this.#createContext(request));
  }

  protected override _setOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    // An empty list of values gives the name "", which matches none of the layer options and so
    // leads to a full render.
    const [[name, value] = ['', undefined], ...others] = values;
    // If another change is still pending, a full render draws both.
    const isIdle = this.#updates.length === 0 && !this.#pendingMap;
    // Several options at once, or a first drawing without processed options, also need a full
    // render.
    const canUpdateLayers = isIdle && others.length === 0 && this._optionsCopy !== undefined;
    // Has to happen before the call to the base class, because the new value is compared with the
    // one still in the store.
    this.#updates = (canUpdateLayers && this.#findUpdates(name, value)) || [];
    super._setOptions(values, flags);
  }

  protected override _Render(sizeOnly = false): void {
    const layers = this.#getBaseMapLayers();
    // Layers that are available give undefined. If that's true of all of them, the method goes on
    // to draw without waiting.
    const loading = layers.map((layer) => baseMapFiles.load(...layer)).filter((each) => each !== undefined);
    if (loading.length > 0) {
      // `#renderAfter` calls this method again once the files have arrived, and `#updates` stays
      // as it is until then.
      this.#renderAfter(Promise.all(loading));
      return;
    }
    this.#pendingMap = undefined;
    this.#removeNotice();
    // Not awaited: the map is drawn now, and again later if labels or cities arrive.
    void this.#loadMissingLabels(layers);
    const updates = this.#updates;
    // Emptied before drawing, so that a later render which isn't caused by a layer change draws
    // everything.
    this.#updates = [];
    // Compares objects by identity, as an update refers to the very layer in the new options.
    const isUpdated = (layer: DataLayerOptions) => updates.some(({ options }) => options === layer);
    // If a layer that isn't being updated has ends elsewhere, they may be items of an updated
    // layer. Its links would then keep their old positions, so the whole map is drawn.
    const areOthersAffected = () => this.#getDataLayers().some((layer) => !isUpdated(layer) && hasEndsElsewhere(layer));
    if (
      updates.length === 0 ||
      areOthersAffected() ||
      !this._component?.getPicture() ||
      !this._context?.isReadyToRender()
    ) {
      super._Render(sizeOnly);
      return;
    }
    for (const { options, isAreaData } of updates) {
      // Cleans up what the template rendered for the old items. The names have to match those in
      // `#addSelectionAndRenderer`.
      this._CleanTemplate(isAreaData ? 'area' : 'point');
      // This path doesn't go through `#prepare`, so the selection and the renderer have to be
      // added here.
      this._component.updateLayer(this.#addSelectionAndRenderer(options, isAreaData), isAreaData);
    }
  }

  /**
   * Prepares the options, as `_RenderComponent` does. Either method can be the last one that runs before the component
   * draws, depending on whether data has to be loaded.
   */
  protected override _resolveDeferredDataItems(): boolean {
    const areAllLoaded = super._resolveDeferredDataItems();
    // While data is still being loaded the lists are incomplete, so there is nothing to prepare
    // yet.
    if (areAllLoaded && this._optionsCopy) this.#prepare(this._optionsCopy);
    return areAllLoaded;
  }

  protected override _RenderComponent(options: PlainRecord): void {
    this.#prepare(options);
    super._RenderComponent(options);
  }

  protected override _UpdateNoRenderOptions(changed: Readonly<PlainRecord>): void {
    super._UpdateNoRenderOptions(changed);
    // A new selection needs no render: the component changes the items that are already drawn.
    if ('selection' in changed) this._component?.selectIn(this.#getSelection());
  }

  protected override _HandleEvent(event: ComponentEvent): void {
    if (event.type !== 'selection' || !('clientId' in event)) {
      super._HandleEvent(event);
      return;
    }
    // An element has one selection for both data sets, but each set reports only the selected ids of its own items.
    const replacesSelection = this.host && this.option('selectionMode') === 'single' && event.selection.length > 0;
    // The later entry wins, so the reported ids replace the previous ones of that data set.
    // Example: marker 1 is selected, and area "A" is added. The map then has ["A"] for the areas
    // and still [1] for the points, and the element's selection becomes ["A", 1]. In single mode
    // the previous entries are left out, unless the report is empty.
    const selection = new Map([...(replacesSelection ? [] : this.#getSelection()), [event.clientId, event.selection]]);
    // The component has to learn that the other data set has lost its selected item, or that item
    // would keep its border.
    if (replacesSelection) this._component?.selectIn(selection);
    // The order is fixed, areas first, regardless of the order in which items were selected.
    const selectedIds = [AREA_DATA, POINT_DATA].flatMap((layer) => selection.get(layer) ?? []);
    this._UserOptionChange('selection', this.host ? selectedIds : Object.fromEntries(selection));
  }

  protected override _ConvertLocatorToSubId(locator: SubIdLocator): string | undefined {
    // Locators of an element count in its own lists, sub ids within a data set, and `#layers`
    // translates between them. It stays undefined for plain widgets, whose locators name the data
    // layer instead.
    return locatorToSubId(locator, this.#layers);
  }

  protected override _ConvertSubIdToLocator(subId: string): SubIdLocator {
    return subIdToLocator(subId, this.#layers);
  }

  /** Returns the base map layers that the map needs, with the locale of the page. */
  #getBaseMapLayers(): readonly BaseMapLayer[] {
    const [basemap, areaLayers] = [this.store.read('basemap'), toList<AreaLayerOptions>(this.store.read('areaLayers'))];
    const [first] = areaLayers;
    // A map from the application takes precedence over a base map, so no files are loaded for it.
    const isProvided = isPlainRecord(this.store.read('mapProvider')) && !!this.readOption('mapProvider.geo.type');
    // Only the first area layer determines the base map. An empty result means that there is
    // nothing to wait for.
    if (this.host || isProvided || typeof basemap !== 'string' || !first?.layer) return [];
    // Empty until the areas are loaded. A new map with items in cities therefore takes two rounds:
    // the first loads the areas, and the render after it finds that cities are needed and waits
    // once more.
    const areas = PlxBaseMapManager.getAreaPaths(basemap, first.layer);
    // Cities can't be distinguished from areas until the areas are loaded.
    const hasCities =
      Object.keys(areas).length > 0 && this.#getDataLayers().some((each) => hasItemsInCities(each, areas));
    const layers = [first.layer, ...(hasCities ? [CITIES] : [])];
    return layers.map((layer) => [basemap, layer, Config.getLocale()]);
  }

  /**
   * Requests missing labels and cities again, and redraws the map if some arrive. The first drawing doesn't wait for
   * this, since the requests may fail again.
   */
  async #loadMissingLabels(layers: readonly BaseMapLayer[]): Promise<void> {
    // Layers with nothing missing give undefined, which `Promise.all` passes through.
    const retryResults = await Promise.all(layers.map((layer) => baseMapFiles.retry(...layer)));
    // A pending map will be drawn with the new labels anyway, and without a context there is
    // nothing to draw on. The redraw ends up here again, but not endlessly: each further one
    // requires that fewer files are missing than before.
    if (retryResults.includes(true) && !this.#pendingMap && this._context) this._Render();
  }

  /** If the map fails to load, the previous one stays visible. The next render requests the map again. */
  #renderAfter(loading: Promise<unknown>): void {
    this._NotReady();
    this.#pendingMap = loading;
    // The promise itself identifies the request. If the base map changes from "asia" to
    // "australia" while the first is loading, the late answer for "asia" neither draws the map nor
    // shows an error.
    const isNewest = () => this.#pendingMap === loading && this._context !== undefined;
    loading.then(
      () => {
        // Goes through all checks again, since the loaded areas may show that cities are needed as
        // well.
        if (isNewest()) this._Render();
      },
      (error: unknown) => {
        // Logged even for an outdated request. Only the newest one affects what is shown.
        Logger.error('Thematic map: Failed to load the base map:', error);
        if (!isNewest()) return;
        this.#pendingMap = undefined;
        this.#reportFailure();
        this._MakeReady();
      },
    );
  }

  #reportFailure(): void {
    // Repeated failures must not put several messages on top of each other.
    this.#removeNotice();
    if (!this._component || this._component.getPicture()) return;
    const bounds = new Rectangle(0, 0, this.element.clientWidth, this.element.clientHeight);
    const text = Translations.getTranslatedString('kx-plxBaseComponent.msgFetchFailed');
    this.#errorText = renderEmptyText(this._component, text, bounds);
  }

  #removeNotice(): void {
    this.#errorText?.removeFromParent();
    this.#errorText?.destroy();
    this.#errorText = undefined;
  }

  #findUpdates(name: string, value: unknown): readonly LayerUpdate[] | undefined {
    // An element's items are first sorted into data sets, so its changes are always drawn in full.
    if (this.host || !isList(value)) return undefined;
    const before = this.store.read(name);
    if (name === 'areaLayers') return findAreaDataUpdates(toList(before), toList(value));
    return name === 'pointDataLayers' ? findPointDataUpdates(toList(before), toList(value)) : undefined;
  }

  /** Returns all data layers in the current options. */
  #getDataLayers(): readonly DataLayerOptions[] {
    const [first] = toList<AreaLayerOptions>(this.store.read('areaLayers'));
    // Point layers can belong to the first area layer or to the widget itself. Both kinds count
    // when looking for cities and for links between layers.
    return [
      ...(first?.areaDataLayer ? [first.areaDataLayer] : []),
      ...(first?.pointDataLayers ?? []),
      ...toList<DataLayerOptions>(this.store.read('pointDataLayers')),
    ];
  }

  #prepare(options: PlainRecord): void {
    const { tooltip } = options;
    const render = isPlainRecord(tooltip) ? toRenderer(tooltip.renderer) : null;
    // The result goes into a separate option, and `tooltip` stays as it is. Options that are
    // prepared twice thus don't get a renderer wrapped in another one.
    options._tooltip = this.host ? render : render && this.#addDefaultTooltip(render);
    if (this.host) this.#sortData(options);
    else {
      // Layers are copied before anything is added, so the objects passed in by the application
      // don't change.
      options.areaLayers = toList<AreaLayerOptions>(options.areaLayers).map((layer) => ({
        ...layer,
        ...(layer.areaDataLayer && { areaDataLayer: this.#addSelectionAndRenderer(layer.areaDataLayer, true) }),
      }));
      const pointData = toList<DataLayerOptions>(options.pointDataLayers);
      options.pointDataLayers = pointData.map((layer) => this.#addSelectionAndRenderer(layer, false));
    }
  }

  #sortData(options: PlainRecord): void {
    const data = {
      areas: toList<AreaOptions>(options.areas),
      markers: toList<MarkerOptions>(options.markers),
      links: toList<LinkOptions>(options.links),
      selection: this.#getPossibleIds(options.selection),
    };
    const animationOnDataChange = this.option('animationOnDataChange') ?? 'none';
    const selectionMode = this.option('selectionMode') ?? 'none';
    // All four names are present in the result, with null for those that aren't functions.
    const renderers = Object.fromEntries(rendererOptions.map((name) => [name, toRenderer(options[name])]));
    const layers = sortIntoLayers(
      data,
      { animationOnDataChange, selectionMode, ...renderers },
      {
        labelDisplay: this.option('labelDisplay') ?? 'off',
        labelType: this.option('labelType') ?? 'short',
        isolatedItem: this.option('isolatedItem'),
      },
    );
    // Has to be the sorting that is drawn: `#getSelection` uses it to divide the ids, and the sub
    // ids depend on its indexes.
    this.#layers = layers;
    // From here on, an element's options have the same form as those of a plain widget, with one
    // area layer and one point layer.
    options.areaLayers = [layers.areaLayer];
    options.pointDataLayers = [layers.pointDataLayer];
    // For an element, the setting for the first display also applies when the map changes.
    options.animationOnMapChange = options.animationOnDisplay;
  }

  #getPossibleIds(selection: unknown): readonly Id[] {
    const ids = toList<Id>(selection);
    // Example: [1, "A"] becomes [1] in single mode, so at most one item in both data sets together
    // is selected.
    return this.option('selectionMode') === 'single' ? ids.slice(0, 1) : ids;
  }

  #getSelection(): ReadonlyMap<string, readonly Id[]> {
    const selection = this.store.read('selection');
    // Before the first drawing nothing has been sorted, so no ids are reported for either data
    // set.
    if (this.host) return this.#layers?.split(this.#getPossibleIds(selection)) ?? new Map();
    // A plain widget's selection is already divided by layer id. An entry that isn't a list counts
    // as empty.
    return new Map(isPlainRecord(selection) ? Object.entries(selection).map(([id, keys]) => [id, toList(keys)]) : []);
  }

  /** If the application's renderer returns nothing for an item, shows the default tooltip. */
  #addDefaultTooltip(render: Renderer): Renderer {
    return (context) => {
      const { parentElement, tooltip } = context;
      // Renderers of elements return an object with the content in `insert`, those of plain
      // widgets return the content itself.
      const defaultContent = this.host ? { insert: tooltip } : tooltip;
      try {
        const drawn = render(context);
        // A renderer can also fill the tooltip's element itself and return nothing.
        const isFilled = parentElement instanceof Element && parentElement.hasChildNodes();
        // A returned value is passed on, including `{ preventDefault: true }`. Null leaves content
        // that the renderer has added alone, and only if there is neither does the default text
        // appear.
        return drawn || (isFilled ? null : defaultContent);
      } catch (error) {
        Logger.warn('Showing default tooltip. ', error);
        // An error in the application's renderer costs only its own content, not the tooltip.
        return defaultContent;
      }
    };
  }

  #createContext({ data, ...request }: ContentRequest): PlainRecord {
    // The most common properties of the item are repeated at the top level of the context, next to
    // the whole item in `data`.
    const { id, label, color, location, x, y } = data;
    const component = this.store.read('_widgetConstructor');
    const context = this._FixRendererContext({ component, ...request, data, id, label, color, location, x, y });
    if (this.host) {
      for (const name of ['renderDefaultHover', 'renderDefaultSelection', 'renderDefaultFocus']) {
        // The function reads the context when it's called, so a renderer can call it without
        // arguments.
        context[name] = () => this.#renderDefault(context);
      }
    }
    return context;
  }

  #renderDefault({ id, state }: PlainRecord): void {
    // Only markers have default effects here. Before the first drawing the list is empty and
    // nothing happens.
    const markers = this._component?.getPicture()?.getNavigableMarkers() ?? [];
    if (isState(state)) markers.find((marker) => compareValues(marker.getId(), id))?.showDefaultState(state);
  }

  /** Adds the layer's part of the widget's selection, and a renderer for the layer's template. */
  #addSelectionAndRenderer(layer: DataLayerOptions, isAreaData: boolean): DataLayerOptions {
    // A layer without an id looks for its selection under "".
    const selection = this.#getSelection().get(layer.id ?? '');
    const { _templateRenderer: render } = layer;
    const kind = isAreaData ? 'area' : 'point';
    const renderer = render && this._GetTemplateDataRenderer(render, kind);
    // If the widget's selection has no entry for this layer, the layer's own `selection` stays. An
    // empty list is an entry and does replace it.
    return { ...layer, ...(selection && { selection }), ...(renderer && { renderer }) };
  }
}

defineWidget(kxThematicMap, KxThematicMap);

export type KxThematicMapElement = ElementOf<typeof kxThematicMap, KxThematicMap>;

declare global {
  // Gives DOM methods such as `querySelector('kx-thematic-map')` the type of this element.
  interface HTMLElementTagNameMap {
    'kx-thematic-map': KxThematicMapElement;
  }
}

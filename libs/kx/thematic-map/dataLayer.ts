import { compareValues } from '../kernel/equality.ts';
import type { Id } from '../plx/component/contract.ts';
import type { Point } from '../plx/geom/point.ts';
import { SelectionHandler } from '../plx/input/selectionHandler.ts';
import { type Content, type ThematicMapCustomItem, toContent } from './items/customItem.ts';
import type { ThematicMapDataArea } from './items/dataArea.ts';
import type { ThematicMapDataItem } from './items/dataItem.ts';
import type { ThematicMapDataLink } from './items/dataLink.ts';
import type { ItemRenderer, ItemState } from './items/itemState.ts';
import { getLinkKey } from './items/linkPath.ts';
import type { MapItem } from './items/mapItem.ts';
import type { MapView } from './items/view.ts';
import type { DataLayerOptions, MarkerOptions } from './mapOptions.ts';

interface Drawing {
  /** Undefined for the first drawing. */
  readonly item?: ThematicMapCustomItem;
  readonly state: ItemState;
  readonly previousState: ItemState | null;
}

/** A set of data on a map, with its own selection. */
export class ThematicMapDataLayer {
  readonly areas: ThematicMapDataArea[] = [];
  /** Includes images, and content that the application draws. */
  readonly markers: ThematicMapDataItem[] = [];
  readonly links: ThematicMapDataLink[] = [];
  readonly #options: DataLayerOptions;
  readonly #selectionHandler: SelectionHandler | undefined;
  /** Number of links between each pair of ends. */
  readonly #linkCounts = new Map<string, number>();

  /** `areaLayerName` is the layer whose areas the data belongs to, if any. */
  constructor(
    readonly view: MapView,
    options: DataLayerOptions,
    readonly areaLayerName?: string,
  ) {
    this.#options = options;
    const { selectionMode } = options;
    if (selectionMode === 'single') this.#selectionHandler = new SelectionHandler(SelectionHandler.TYPE_SINGLE);
    if (selectionMode === 'multiple') this.#selectionHandler = new SelectionHandler(SelectionHandler.TYPE_MULTIPLE);
  }

  getId(): string {
    return this.#options.id ?? '';
  }

  getOptions(): DataLayerOptions {
    return this.#options;
  }

  getItems(): readonly MapItem[] {
    return [...this.areas, ...this.markers, ...this.links];
  }

  getSelectionHandler(): SelectionHandler | undefined {
    return this.#selectionHandler;
  }

  select(ids: readonly Id[] | undefined): void {
    this.#selectionHandler?.processInitialSelections(ids, this.getItems());
  }

  /** Counts a new link. Returns the number of links between its two ends. */
  trackLink(start: Point, end: Point): number {
    const key = getLinkKey(start, end);
    const count = (this.#linkCounts.get(key) ?? 0) + 1;
    this.#linkCounts.set(key, count);
    return count;
  }

  getNavigableLinksForNodeId(id: Id): readonly ThematicMapDataLink[] {
    const hasNodeId = (item: MapItem | undefined) => !!item && compareValues(item.getId(), id);
    return this.links.filter((link) => hasNodeId(link.getStartMarker()) || hasNodeId(link.getEndMarker()));
  }

  /** Asks the application to draw a marker. Undefined if it draws nothing. */
  drawContent(renderer: ItemRenderer, data: MarkerOptions, { item, ...states }: Drawing): Content | undefined {
    const handler = this.view.getOptions()._contextHandler;
    if (!handler) return undefined;
    const parentElement = (item ?? this.view.getCtx().getStage()).getElem();
    const rootElement = item?.getRootElem() ?? null;
    return toContent(
      renderer(handler({ ...{ parentElement, rootElement, itemData: data._itemData }, data: { ...data }, ...states })),
    );
  }
}

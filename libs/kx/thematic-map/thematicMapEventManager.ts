/*
 * Handles clicks and hovering on the items of a map. Each data layer has its own selection
 * handler, so a click is passed to the layer of the item, or to all layers if it hits none. A
 * selection event is then fired for each layer whose handler reports a change. The layer clicked
 * last is kept, since the map zooms to its selection.
 */
import type { Peer } from '../plx/component/contract.ts';
import type { BaseEvent } from '../plx/input/baseEvent.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { EventManager } from '../plx/input/eventManager.ts';
import type { SelectionHandler } from '../plx/input/selectionHandler.ts';
import type { TouchResponse } from '../plx/input/touch/touchResponse.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import type { ThematicMapDataLayer } from './dataLayer.ts';
import { MapItem } from './items/mapItem.ts';
import type { ThematicMap } from './thematicMap.ts';

const layerOf = (peer: Peer | undefined) => (peer instanceof MapItem ? peer.getDataLayer() : undefined);

/** Manages a separate selection for each data layer. */
export class ThematicMapEventManager extends EventManager<ThematicMap> {
  /** Data layer of the item that was clicked last. */
  #clickedLayer: ThematicMapDataLayer | undefined;

  getClickedLayer(): ThematicMapDataLayer | undefined {
    return this.#clickedLayer;
  }

  override GetTouchResponse(): TouchResponse {
    return this.getComponent()?.getOptions().touchResponse ?? 'auto';
  }

  override getSelectionHandler(peer?: Peer): SelectionHandler | undefined {
    return layerOf(peer)?.getSelectionHandler();
  }

  /** A click outside all items clears all selections. */
  override ProcessSelectionEventHelper(peer: Peer | undefined, isAdding: boolean): void {
    const layer = layerOf(peer);
    // A click outside all items resets this to undefined, so fitSelectedRegions() then has nothing
    // to zoom to.
    this.#clickedLayer = layer;
    for (const each of layer ? [layer] : (this.getComponent()?.getPicture()?.dataLayers ?? [])) {
      // The handler gets undefined instead of a peer that isn't a map item.
      if (each.getSelectionHandler()?.processClick(layer && peer, isAdding)) this.#reportSelection(each);
    }
  }

  override fireSelectionEvent(peer?: Peer): void {
    const layer = layerOf(peer);
    if (layer) this.#reportSelection(layer);
  }

  override ProcessRolloverEvent(_event: BaseEvent, peer: Peer, isOver: boolean): void {
    const map = this.getComponent();
    const options = map?.getOptions();
    if (!map || options?.hoverBehavior !== 'dim' || !peer.getCategories) return;
    const categories = isOver ? [...peer.getCategories()] : [];
    const event = EventFactory.newCategoryHighlightEvent(categories, isOver);
    // Falls back to 200 milliseconds if the options yield no delay.
    const firstDelay = CSSStyle.getTimeMilliseconds(options.styleDefaults?.hoverBehaviorDelay) ?? 200;
    const isAnyMatch = options.highlightMatch === 'any';
    // The items are passed as a function, so the handler gets those of the picture that is current
    // when it asks for them.
    this.RolloverHandler.processEvent(event, () => map.getPicture()?.getItems() ?? [], { firstDelay, isAnyMatch });
  }

  #reportSelection(layer: ThematicMapDataLayer): void {
    const selection = layer.getSelectionHandler()?.getSelectedIds() ?? [];
    this.FireEvent(EventFactory.newThematicMapSelectionEvent(layer.getId(), selection));
  }
}

/*
 * Keeps one list of tiles in placement order and lets an engine position and animate them.
 * Inserting, removing and resizing first complete the running cycle, then trigger an event that
 * can stop the operation, and then start a new engine cycle. The drag and the menu work through a
 * shared host object, whose `arrange` replaces the list. While a tile is dragged, the list holds a
 * placeholder in its place, so changes by the application go through the drag's `update`.
 */
import type { ElementOf } from '../../elements/element.ts';
import { getSlotAssignment } from '../../elements/slots.ts';
import { clickPressedItem, rememberItems } from '../../kernel/dom/clickPressedItem.ts';
import { addResizeListener, removeResizeListener } from '../../kernel/dom/domUtils.ts';
import { FocusUtils } from '../../kernel/focus.ts';
import { Logger } from '../../kernel/logger.ts';
import { BaseComponent } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { Menu } from '../../widget/contextMenu/menu.ts';
import { removeNode } from '../../widget/elementWidgets.ts';
import type { MenuGesture } from '../../widget/gestures/contextMenuGesture.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { relocatingSlots } from '../../widget/slotRelocation.ts';
import { subtreeAttached } from '../../widget/subtrees.ts';
import { MasonryLayoutEngine } from './masonryLayoutEngine.ts';
import { type MasonryLayoutOptions, masonryLayout } from './masonryOptions.ts';
import { placeAt } from './order.ts';
import { TileDrag } from './tileDrag.ts';
import type { TileHost } from './tileHost.ts';
import { TileMenu } from './tileMenu.ts';
import { resizeFromNow } from './tileMotion.ts';
import { getSizeStyleClass, type SizeStyleClass } from './tileSizes.ts';
import '../../kernel/theme/index.css';
import './masonryLayout.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-masonry-layout': ElementOf<typeof masonryLayout, MasonryLayout>;
  }
}

const tileClass = 'kx-masonrylayout-tile';

/** Packs children of different sizes into a grid. Users can reorder them. */
export class MasonryLayout extends BaseComponent<MasonryLayoutOptions> {
  static override readonly widgetName: string = 'kxMasonryLayout';
  static override readonly defaults: object = masonryLayout.defaults;

  /** In placement order. The order in the document depends on where each tile fits. */
  #tiles: readonly HTMLElement[] = [];
  /**
   * The engine gets a function because the list is replaced by a new array when it changes. Field
   * order matters here: the host reads the engine, and the drag and the menu receive the host.
   */
  readonly #engine = new MasonryLayoutEngine(this.element, () => this.#tiles);
  readonly #host: TileHost = {
    root: this.element,
    engine: this.#engine,
    getTiles: () => this.#tiles,
    arrange: (tiles, end) => this.#arrange(tiles, end),
    // During a drag this finds the placeholder, but not the dragged tile, which isn't in the list
    // then.
    getTile: (target) => this.#tiles.find((tile) => target instanceof Node && tile.contains(target)),
    getHandle: (target) => this.#getHandle(target),
    // The tile can be the handle itself or contain it. Tiles without a handle don't make room for
    // a dragged one.
    hasHandle: (tile) => {
      const selector = this.option('reorderHandle');
      return !!selector && (tile.matches(selector) || tile.querySelector(selector) !== null);
    },
    askToReorder: (tile, event) =>
      this._trigger('beforeReorder', event, { tile, fromIndex: this.#tiles.indexOf(tile) }),
    // Runs when the dropped tile has stopped moving and is back in the list. Dragging the first of
    // three tiles to the end gives `fromIndex` 0 and `toIndex` 2.
    notifyReordered: (tile, fromIndex, event) =>
      this._trigger('reorder', event, { tile, fromIndex, toIndex: this.#tiles.indexOf(tile) }),
  };
  readonly #drag = new TileDrag(this.#host, this.ended);
  readonly #menu = new TileMenu(this.#host, (key) => this.getTranslatedString(key));

  /** Moves an element from anywhere in the document into the layout. Without an index, it becomes the last tile. */
  insertTile(selector: string, requestedIndex?: number): void {
    // Comes before the query, so that the selector is matched against the document as it is after
    // a pending removal.
    this.#finishMovements(selector);
    const tile = document.querySelector<HTMLElement>(selector);
    if (!tile) throw notFound('insert', selector);
    // A missing or fractional index becomes -1. Negative values mean the last place, and listeners
    // see them unchanged.
    const index = Number.isInteger(requestedIndex) ? Number(requestedIndex) : -1;
    tile.classList.add(tileClass);
    if (!this._trigger('beforeInsert', null, { tile, index })) return;
    relocatingSlots(() => this.element.append(tile));
    subtreeAttached(tile);
    // `placeAt` takes the tile out before it inserts it, so this also works for a tile of this
    // layout. With a, b, c and no index, inserting a splices at 3 into b, c, which is clamped to
    // the end and gives b, c, a.
    this.#tiles = this.#drag.update((tiles) => placeAt(tiles, tile, index < 0 ? tiles.length : index));
    this.#engine.change({ entering: tile });
  }

  removeTile(selector: string): void {
    this.#finishMovements(selector);
    const tile = this.#find(selector);
    if (!tile) throw notFound('remove', selector);
    if (!this._trigger('beforeRemove', null, { tile })) return;
    // The tile stays in the list and in the document until it has vanished. Starting another
    // operation earlier completes the removal first.
    this.#engine.change({ leaving: tile, apply: () => this.#remove(tile) });
  }

  resizeTile(selector: string, sizeStyleClass: SizeStyleClass): void {
    this.#finishMovements(selector);
    const tile = this.#find(selector);
    if (!tile) throw notFound('resize', selector);
    const previousSizeStyleClass = getSizeStyleClass(tile);
    if (previousSizeStyleClass === sizeStyleClass) {
      const problem = `Unable to resize child ${selector} to style class ${sizeStyleClass}`;
      throw new Error(`Kestrix MasonryLayout: ${problem} because ${sizeStyleClass} is already applied.`);
    }
    const detail = { tile, previousSizeStyleClass, sizeStyleClass };
    if (!this._trigger('beforeResize', null, detail)) return;
    // The engine calls `apply` before it measures and packs, so the new size counts in this cycle.
    // The motion is created before the classes change, and starts together with the moves of the
    // other tiles.
    this.#engine.change({
      apply() {
        const motion = resizeFromNow(tile);
        if (previousSizeStyleClass) tile.classList.remove(previousSizeStyleClass);
        tile.classList.add(sizeStyleClass);
        return [motion];
      },
      end: () => this._trigger('resize', null, detail),
    });
  }

  /** Call this after adding or removing children. New ones are placed last. */
  override refresh(): void {
    super.refresh();
    // `setup` only postpones the layout while a cycle is running. Completing the cycle also takes
    // a leaving tile out of the document before the children are read.
    this.#engine.finishLayoutCycle();
    this.#setUp();
  }

  override destroy(): void {
    const { element } = this;
    // Must come first: it swaps the placeholder for the dragged tile, which the loop below would
    // otherwise miss. It can also start a cycle, which destroying the engine then completes.
    this.#drag.cancel();
    this.#menu.stop();
    this.#engine.destroy();
    for (const tile of this.#tiles) {
      // Appending the tiles one by one changes the document from visual order back to placement
      // order.
      element.append(tile);
      tile.classList.remove(tileClass);
    }
    element.classList.remove('kx-masonrylayout', 'kx-component');
    super.destroy();
  }

  override _NotifyShown(): void {
    super._NotifyShown();
    // The engine skips the layout while the element is invisible, so positions may be missing or
    // outdated by now.
    this.#engine.setup();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    if (this.readOption('disabled') === true) warnOfDisabled();
    this.element.classList.add('kx-masonrylayout', 'kx-component');
    // Includes new tiles, which are unknown until `refresh` is called.
    const findKey = (target: EventTarget | null) =>
      [...this.element.children].find((tile) => target instanceof Node && tile.contains(target));
    const findElement = (tile: Element) => (tile.isConnected ? tile : undefined);
    const getDrawn = () => this.#tiles.map((tile) => [tile, tile] as const);
    clickPressedItem(this.element, { findKey, findElement, getDrawn }, this.ended);
    this.#setUp();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    addResizeListener(this.element, this.#handleResize, 25, true);
    this.#engine.setup();
  }

  protected override _ReleaseResources(): void {
    super._ReleaseResources();
    removeResizeListener(this.element, this.#handleResize);
    // Cancelling starts a cycle to put the tile back, so the engine has to be stopped afterwards.
    this.#drag.cancel();
    this.#engine.stop();
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    if (name === 'disabled') warnOfDisabled();
    super._setOption(name, value, flags);
  }

  /** A layout can't be disabled, so it must not get the styles of a disabled component. */
  protected override _OptionStored(name: string, value: unknown): void {
    if (name !== 'disabled') super._OptionStored(name, value);
  }

  protected override _NotifyContextMenuGesture(_menu: Menu, event: MouseEvent, gesture: MenuGesture): void {
    const menu = this._GetContextMenu();
    const handle = this.#getHandle(event.target);
    // Outside a handle, the menu is prepared without a tile. If it still opens, the layout is its
    // launcher.
    if (!(menu instanceof HTMLElement) || !this.#menu.prepare(menu, handle && this.#host.getTile(handle))) return;
    this._OpenContextMenu(event, gesture, { launcher: handle ?? this.element });
  }

  /**
   * A field keeps `this` and gives the same function to both adding and removing the listener.
   */
  readonly #handleResize = (): void => this.#engine.setup();

  #setUp(): void {
    const children = [...this.element.children].filter(
      (child): child is HTMLElement => child instanceof HTMLElement && getSlotAssignment(child) !== 'contextMenu',
    );
    for (const tile of children) tile.classList.add(tileClass);
    // Known tiles keep their order and new ones follow in document order: with c, a known and
    // children a, b, c, the result is c, a, b. During a drag the placeholder is among the children
    // too, but `update` filters it out and puts it back at its own place.
    this.#tiles = this.#drag.update((tiles) => {
      const existingTiles = tiles.filter((tile) => children.includes(tile));
      return [...existingTiles, ...children.filter((tile) => !existingTiles.includes(tile))];
    });
    this.#engine.setup();
  }

  /** Completes running animations, and cancels the drag of a tile that is about to change. */
  #finishMovements(selector: string): void {
    rememberItems(this.element);
    // Cancelling comes before completing, because it starts a cycle itself. Drags of other tiles
    // continue.
    if (this.#drag.isDragging(selector)) this.#drag.cancel();
    this.#engine.finishLayoutCycle();
  }

  #arrange(tiles: readonly HTMLElement[], end?: () => void): void {
    // Has to precede `change`, which reads the list before it returns if there are no animations.
    this.#tiles = tiles;
    this.#engine.change({ ...(end && { end }) });
  }

  #find(selector: string): HTMLElement | undefined {
    // Searches only the tiles of this layout, and returns the first match in placement order.
    return this.#tiles.find((tile) => tile.matches(selector));
  }

  #getHandle(target: EventTarget | null): HTMLElement | undefined {
    const selector = this.option('reorderHandle');
    const handle = selector && target instanceof Element ? target.closest<HTMLElement>(selector) : null;
    // `closest` can also find a match outside the tiles, such as an ancestor of the layout. That
    // isn't a handle.
    return handle && this.#host.getTile(handle) ? handle : undefined;
  }

  #remove(tile: HTMLElement): [] {
    // The index and the focus must be read first, since both are lost once the tile is gone.
    const index = this.#tiles.indexOf(tile);
    const hadFocus = FocusUtils.containsFocus(tile);
    this.#tiles = this.#drag.update((tiles) => tiles.filter((other) => other !== tile));
    relocatingSlots(() => removeNode(tile));
    if (hadFocus) this.#focusNear(index);
    return [];
  }

  /** Focuses the tile that fills the gap, or the one before it. */
  #focusNear(index: number): void {
    // After removing index 2 of three tiles, index 2 is empty and the tile at 1 is tried.
    // Candidates without a tab stop are skipped, and the layout itself comes last.
    const candidates = [this.#tiles[index], this.#tiles[index - 1], this.element];
    const tabStop = candidates
      .map((each) => each && FocusUtils.getFirstTabStop(each))
      .find((each) => each !== undefined);
    // The tile hasn't moved to its new position yet, so the page must not scroll to it.
    tabStop?.focus({ preventScroll: true });
  }
}

/**
 * Returns the error instead of throwing it, so that `throw` at the call tells TypeScript that the
 * tile exists afterwards.
 */
function notFound(operation: string, selector: string): Error {
  return new Error(
    `Kestrix MasonryLayout: Unable to ${operation} tile because no tile found for selector: ${selector}`,
  );
}

function warnOfDisabled(): void {
  Logger.warn("Kestrix MasonryLayout: 'disabled' property not supported");
}

defineWidget(masonryLayout, MasonryLayout);

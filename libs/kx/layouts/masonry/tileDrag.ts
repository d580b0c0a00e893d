import { Context } from '../../kernel/busy/context.ts';
import { isLeaving } from '../../widget/gestures/dragLeave.ts';
import { PressedSource } from '../../widget/gestures/pressedSource.ts';
import { enableTouchDrags } from '../../widget/gestures/touchDragStart.ts';
import { subtreeHidden, subtreeShown } from '../../widget/subtrees.ts';
import { isSameOrder, placeAt, placeBeside } from './order.ts';
import type { Cell } from './packing.ts';
import type { TileHost } from './tileHost.ts';
import { getSizeStyleClass } from './tileSizes.ts';

interface Drag {
  readonly tile: HTMLElement;
  /** Placeholder that shows where the dragged tile will be dropped. */
  readonly placeholder: HTMLElement;
  /** Where the tile was, among the current tiles. */
  fromIndex: number;
  /** Distance of the pointer from the corner of the tile, in pixels. */
  readonly pointerOffsetX: number;
  readonly pointerOffsetY: number;
  readonly showTile: () => void;
  isOutside: boolean;
  /** The last tile that made room, and the cell where the pointer was at that time. */
  lastDisplaced?: { readonly tile: HTMLElement; readonly cell: Cell };
}

/** Lets users move tiles by drag and drop. */
export class TileDrag {
  #drag: Drag | undefined;
  /** The pressed handle. */
  readonly #source: PressedSource;

  constructor(
    private readonly host: TileHost,
    signal: AbortSignal,
  ) {
    const { root } = host;
    this.#source = new PressedSource(root);
    // A long press on a handle opens the menu. The browser's own drag would prevent this, so it's off for touch.
    const press = ({ target, pointerType }: PointerEvent) =>
      this.#source.arm(pointerType === 'touch' ? undefined : host.getHandle(target));
    root.addEventListener('pointerdown', press, { signal });
    root.addEventListener('dragstart', (event) => this.#start(event), { signal });
    // Without this, Chromium rejects a drop after the drag has entered another tile.
    root.addEventListener('dragenter', (event) => this.#drag && event.preventDefault(), { signal });
    root.addEventListener('dragover', (event) => this.#handleDragOver(event), { signal });
    root.addEventListener('dragleave', (event) => this.#leave(event), { signal });
    root.addEventListener('drop', (event) => this.#drop(event), { signal });
    root.addEventListener('dragend', () => this.cancel(), { signal });
    const getStart = (target: Element) => (host.getHandle(target) ? 'rested' : undefined);
    const arm = (target: Element) => this.#source.arm(host.getHandle(target));
    enableTouchDrags(root, { getStart, arm }, signal);
    signal.addEventListener('abort', () => this.#source.disarm());
  }

  /** Whether a tile is being dragged that matches a selector. */
  isDragging(selector: string): boolean {
    return this.#drag?.tile.matches(selector) === true;
  }

  /**
   * Returns the tiles after a change by the application, which doesn't know about the drag. The drag continues, unless
   * its tile was removed.
   */
  update(change: (tiles: readonly HTMLElement[]) => readonly HTMLElement[]): readonly HTMLElement[] {
    const drag = this.#drag;
    const shown = this.host.getTiles();
    if (!drag) return change(shown);
    const { tile, placeholder } = drag;
    const isOther = (each: HTMLElement) => each !== tile && each !== placeholder;
    const tiles = change(placeAt(shown.filter(isOther), tile, drag.fromIndex));
    drag.fromIndex = tiles.indexOf(tile);
    const others = tiles.filter(isOther);
    if (drag.fromIndex < 0) {
      this.#end(drag);
      return others;
    }
    const before = shown.slice(0, shown.indexOf(placeholder));
    return placeAt(others, placeholder, others.findLastIndex((each) => before.includes(each)) + 1);
  }

  /** Puts the dragged tile back. */
  cancel(): void {
    const drag = this.#drag;
    if (!drag) return;
    this.#end(drag);
    const others = this.host.getTiles().filter((tile) => tile !== drag.placeholder);
    this.host.arrange(drag.tile.parentElement === this.host.root ? placeAt(others, drag.tile, drag.fromIndex) : others);
  }

  #start(event: DragEvent): void {
    const { host } = this;
    const { element: handle } = this.#source;
    if (!handle || !event.dataTransfer || !this.#source.findOrigin(event)) return;
    const tile = host.getTile(handle);
    if (!tile) {
      event.preventDefault();
      return;
    }
    // Ends a previous drag. Browsers don't report the end of a drag if the tile was removed from the document.
    this.cancel();
    if (!host.askToReorder(tile, event)) {
      event.preventDefault();
      return;
    }
    const box = tile.getBoundingClientRect();
    const [pointerOffsetX, pointerOffsetY] = [event.clientX - box.left, event.clientY - box.top];
    event.dataTransfer.effectAllowed = 'move';
    event.dataTransfer.setData('text/html', tile.outerHTML);
    event.dataTransfer.setDragImage(tile, pointerOffsetX, pointerOffsetY);
    const placeholder = document.createElement('div');
    placeholder.className = `kx-masonrylayout-tile kx-drop ${getSizeStyleClass(tile)}`;
    const tiles = host.getTiles();
    this.#drag = {
      tile,
      placeholder,
      pointerOffsetX: pointerOffsetX,
      pointerOffsetY: pointerOffsetY,
      fromIndex: tiles.indexOf(tile),
      showTile: this.#hideSoon(tile),
      isOutside: false,
    };
    tile.before(placeholder);
    host.arrange(tiles.map((other) => (other === tile ? placeholder : other)));
  }

  /**
   * Hides the tile after the event. If it were hidden earlier, the browser would cancel the drag and have no drag
   * image.
   */
  #hideSoon(tile: HTMLElement): () => void {
    const busyContext = Context.getContext(this.host.root).getBusyContext();
    const release = busyContext.addBusyState({ description: 'Wait for dragStartHideTile timeout' });
    tile.classList.add('kx-drag');
    let isHidden = false;
    const timer = setTimeout(() => {
      isHidden = true;
      tile.classList.remove('kx-drag');
      subtreeHidden(tile);
      tile.style.display = 'none';
      release();
    });
    return () => {
      if (isHidden) {
        tile.style.display = '';
        subtreeShown(tile);
        return;
      }
      clearTimeout(timer);
      tile.classList.remove('kx-drag');
      release();
    };
  }

  #handleDragOver(event: DragEvent): void {
    const { host } = this;
    const drag = this.#drag;
    if (!drag) return;
    event.preventDefault();
    if (drag.isOutside) this.#setOutside(drag, false);
    if (host.engine.isInLayoutCycle()) return;
    const { clientX, clientY } = event;
    const targetTile = host.getTile(event.target);
    if (!targetTile || targetTile === drag.placeholder || targetTile === drag.tile) {
      delete drag.lastDisplaced;
      return;
    }
    if (!host.hasHandle(targetTile)) return;
    const cell = host.engine.cellAt(clientX, clientY);
    // A tile that has moved under a resting pointer must not move the others back.
    const { lastDisplaced } = drag;
    if (
      lastDisplaced &&
      lastDisplaced.tile !== targetTile &&
      lastDisplaced.cell.column === cell.column &&
      lastDisplaced.cell.row === cell.row
    )
      return;
    const box = targetTile.getBoundingClientRect();
    const isInRightHalf = clientX >= box.left + box.width / 2;
    const isMirrored = getComputedStyle(host.root).direction === 'rtl';
    const tiles = placeBeside(
      host.getTiles(),
      drag.placeholder,
      targetTile,
      isInRightHalf === isMirrored ? 'before' : 'after',
    );
    if (isSameOrder(tiles, host.getTiles())) return;
    drag.lastDisplaced = { tile: targetTile, cell };
    host.arrange(tiles);
  }

  #leave(event: DragEvent): void {
    const drag = this.#drag;
    if (drag && !drag.isOutside && isLeaving(this.host.root, event)) this.#setOutside(drag, true);
  }

  /** Hides the placeholder while the pointer is outside the layout, so that the other tiles close the gap. */
  #setOutside(drag: Drag, isOutside: boolean): void {
    drag.isOutside = isOutside;
    drag.placeholder.style.display = isOutside ? 'none' : '';
    this.host.engine.setup();
  }

  #drop(event: DragEvent): void {
    const { host } = this;
    const drag = this.#drag;
    if (!drag) return;
    event.preventDefault();
    const { tile, placeholder, fromIndex } = drag;
    const box = placeholder.getBoundingClientRect();
    const [left, top] = [event.clientX - drag.pointerOffsetX - box.left, event.clientY - drag.pointerOffsetY - box.top];
    host.engine.startNextMoveFrom(tile, placeholder, left, top);
    this.#end(drag);
    host.arrange(
      host.getTiles().map((other) => (other === placeholder ? tile : other)),
      () => host.notifyReordered(tile, fromIndex, event),
    );
  }

  #end(drag: Drag): void {
    this.#drag = undefined;
    drag.showTile();
    drag.placeholder.remove();
  }
}

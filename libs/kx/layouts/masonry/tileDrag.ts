import { Context } from '../../kernel/busy/context.ts';
import { isLeaving } from '../../widget/gestures/dragLeave.ts';
import { followTouchDrags } from '../../widget/gestures/touchDragStart.ts';
import { subtreeHidden, subtreeShown } from '../../widget/subtrees.ts';
import { isSameOrder, place, placeBeside } from './order.ts';
import type { Cell } from './packing.ts';
import type { TileHost } from './tileHost.ts';
import { getSizeStyleClass } from './tileSizes.ts';

interface Drag {
  readonly tile: HTMLElement;
  /** Placeholder that shows where the dragged tile will be dropped. */
  readonly site: HTMLElement;
  readonly fromIndex: number;
  /** Distance of the pointer from the corner of the tile, in pixels. */
  readonly holdX: number;
  readonly holdY: number;
  readonly endHiding: () => void;
  isOutside: boolean;
  /** The last tile that made room, and the cell where the pointer was at that time. */
  passed?: { readonly tile: HTMLElement; readonly cell: Cell };
}

/** Lets users move tiles by drag and drop. */
export class TileDrag {
  #drag: Drag | undefined;

  constructor(
    private readonly host: TileHost,
    signal: AbortSignal,
  ) {
    const { root } = host;
    root.addEventListener('pointerdown', (event) => this.#prepareHandle(event), { signal });
    root.addEventListener('dragstart', (event) => this.#begin(event), { signal });
    // Without this, Chromium rejects a drop after the drag has entered another tile.
    root.addEventListener('dragenter', (event) => this.#drag && event.preventDefault(), { signal });
    root.addEventListener('dragover', (event) => this.#follow(event), { signal });
    root.addEventListener('dragleave', (event) => this.#leave(event), { signal });
    root.addEventListener('drop', (event) => this.#drop(event), { signal });
    root.addEventListener('dragend', () => this.cancel(), { signal });
    const getStart = (target: Element) => (host.getHandle(target) ? 'rested' : undefined);
    const arm = (target: Element) => {
      const handle = host.getHandle(target);
      if (handle) handle.draggable = true;
    };
    followTouchDrags(root, { getStart, arm }, signal);
  }

  /** Puts the dragged tile back. */
  cancel(): void {
    const drag = this.#drag;
    if (!drag) return;
    this.#end(drag);
    const others = this.host.getTiles().filter((tile) => tile !== drag.site);
    this.host.arrange(drag.tile.parentElement === this.host.root ? place(others, drag.tile, drag.fromIndex) : others);
  }

  /** A long press on a handle opens the menu. The browser's own drag would prevent this, so it's off for touch. */
  #prepareHandle({ target, pointerType }: PointerEvent): void {
    const handle = this.host.getHandle(target);
    if (handle) handle.draggable = pointerType !== 'touch';
  }

  #begin(event: DragEvent): void {
    const { host } = this;
    const tile = host.getHandle(event.target) && host.getTile(event.target);
    if (!tile || !event.dataTransfer) return;
    // Browsers don't report the end of a drag if the tile has been removed from the document.
    this.cancel();
    if (!host.askToReorder(tile, event)) {
      event.preventDefault();
      return;
    }
    const box = tile.getBoundingClientRect();
    const [holdX, holdY] = [event.clientX - box.left, event.clientY - box.top];
    event.dataTransfer.effectAllowed = 'move';
    event.dataTransfer.setData('text/html', tile.outerHTML);
    event.dataTransfer.setDragImage(tile, holdX, holdY);
    const site = document.createElement('div');
    site.className = `kx-masonrylayout-tile kx-drop ${getSizeStyleClass(tile)}`;
    const tiles = host.getTiles();
    this.#drag = {
      tile,
      site,
      holdX,
      holdY,
      fromIndex: tiles.indexOf(tile),
      endHiding: this.#hideSoon(tile),
      isOutside: false,
    };
    tile.before(site);
    host.arrange(tiles.map((other) => (other === tile ? site : other)));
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

  #follow(event: DragEvent): void {
    const { host } = this;
    const drag = this.#drag;
    if (!drag) return;
    event.preventDefault();
    if (drag.isOutside) this.#setOutside(drag, false);
    if (host.engine.isInLayoutCycle()) return;
    const { clientX, clientY } = event;
    const over = host.getTile(event.target);
    if (!over || over === drag.site || over === drag.tile) {
      delete drag.passed;
      return;
    }
    if (!host.hasHandle(over)) return;
    const cell = host.engine.cellAt(clientX, clientY);
    // A tile that has moved under a resting pointer must not move the others back.
    const { passed } = drag;
    if (passed && passed.tile !== over && passed.cell.column === cell.column && passed.cell.row === cell.row) return;
    const box = over.getBoundingClientRect();
    const isRight = clientX >= box.left + box.width / 2;
    const isMirrored = getComputedStyle(host.root).direction === 'rtl';
    const tiles = placeBeside(host.getTiles(), drag.site, over, isRight === isMirrored ? 'before' : 'after');
    if (isSameOrder(tiles, host.getTiles())) return;
    drag.passed = { tile: over, cell };
    host.arrange(tiles);
  }

  #leave(event: DragEvent): void {
    const drag = this.#drag;
    if (drag && !drag.isOutside && isLeaving(this.host.root, event)) this.#setOutside(drag, true);
  }

  /** Hides the placeholder while the pointer is outside the layout, so that the other tiles close the gap. */
  #setOutside(drag: Drag, isOutside: boolean): void {
    drag.isOutside = isOutside;
    drag.site.style.display = isOutside ? 'none' : '';
    this.host.engine.setup();
  }

  #drop(event: DragEvent): void {
    const { host } = this;
    const drag = this.#drag;
    if (!drag) return;
    event.preventDefault();
    const { tile, site, fromIndex } = drag;
    const box = site.getBoundingClientRect();
    const [left, top] = [event.clientX - drag.holdX - box.left, event.clientY - drag.holdY - box.top];
    host.engine.takeOver(tile, site, left, top);
    this.#end(drag);
    host.arrange(
      host.getTiles().map((other) => (other === site ? tile : other)),
      () => host.notifyReordered(tile, fromIndex, event),
    );
  }

  #end(drag: Drag): void {
    this.#drag = undefined;
    drag.endHiding();
    drag.site.remove();
  }
}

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
  /** Keeps the place among the other tiles where the dragged one would go. */
  readonly site: HTMLElement;
  readonly fromIndex: number;
  /** From the corner of the tile to where the pointer holds it. */
  readonly holdX: number;
  readonly holdY: number;
  readonly endHiding: () => void;
  isOutside: boolean;
  /** The last tile that made way, and where the pointer was then. */
  passed?: { readonly tile: HTMLElement; readonly cell: Cell };
}

/** Moves tiles by drag and drop. */
export class TileDrag {
  #drag: Drag | undefined;

  constructor(
    private readonly host: TileHost,
    signal: AbortSignal,
  ) {
    const { root } = host;
    root.addEventListener('pointerdown', (event) => this.#prepareHandle(event), { signal });
    root.addEventListener('dragstart', (event) => this.#begin(event), { signal });
    // Chromium drops nothing where a drag has come to another tile and this was not answered.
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

  /** Puts the tile back where it came from. */
  cancel(): void {
    const drag = this.#drag;
    if (!drag) return;
    this.#end(drag);
    const others = this.host.getTiles().filter((tile) => tile !== drag.site);
    this.host.arrange(drag.tile.parentElement === this.host.root ? place(others, drag.tile, drag.fromIndex) : others);
  }

  /** A finger that rests on a handle asks for the menu, which a drag of the browser would prevent. */
  #prepareHandle({ target, pointerType }: PointerEvent): void {
    const handle = this.host.getHandle(target);
    if (handle) handle.draggable = pointerType !== 'touch';
  }

  #begin(event: DragEvent): void {
    const { host } = this;
    const tile = host.getHandle(event.target) && host.getTile(event.target);
    if (!tile || !event.dataTransfer) return;
    // Browsers don't tell of the end of a drag when its tile has left the page.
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

  /** The browser takes its picture of the tile after the event, and ends drags of what is hidden before. */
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
    // A tile that slid below a resting pointer must not send the others back.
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

  /** While the pointer is elsewhere, the others close up. */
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
      () => host.tellReordered(tile, fromIndex, event),
    );
  }

  #end(drag: Drag): void {
    this.#drag = undefined;
    drag.endHiding();
    drag.site.remove();
  }
}

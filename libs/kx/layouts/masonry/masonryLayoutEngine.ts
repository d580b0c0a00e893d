import { isMotionReduced } from '../../kernel/animation/motion.ts';
import { Context } from '../../kernel/busy/context.ts';
import { addResizeListener, removeResizeListener } from '../../kernel/dom/domUtils.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { relocatingSlots } from '../../widget/slotRelocation.ts';
import { subtreeAttached, subtreeDetached } from '../../widget/subtrees.ts';
import { restoreFocusAfter } from '../filmstrip/stripFocus.ts';
import { type Grid, measureGrid } from './grid.ts';
import { type Cell, compareCells, pack } from './packing.ts';
import { appear, type Motion, moveFrom, vanish } from './tileMotion.ts';
import { getSpan } from './tileSizes.ts';

const showFromClass = 'kx-masonrylayout-tile-transition-show-from';

/** One cycle of the layout: a tile disappears, the others move to their new positions, and another one appears. */
export interface LayoutChange {
  readonly leaving?: HTMLElement;
  readonly entering?: HTMLElement;
  /**
   * Changes the tiles as soon as `leaving` is invisible. Can return motions in addition to those of tiles with a new
   * position.
   */
  apply?(): readonly Motion[];
  /** Called when all tiles have stopped moving. */
  end?(): void;
}

/** Distance from the start and top edges of the layout, in pixels. */
interface Position {
  readonly x: number;
  readonly y: number;
}

/** Positions tiles on a grid of equal cells, and animates their moves. */
export class MasonryLayoutEngine {
  #positions = new Map<HTMLElement, Position>();
  #grid: Grid | undefined;
  #height = 0;
  #observedTile: HTMLElement | undefined;
  /** Starts the next phase of the running cycle. */
  #startNextPhase: (() => void) | undefined;
  #isCompleting = false;
  #isLayoutDue = false;
  #endBusyState: (() => void) | undefined;

  /** `getTiles` returns the tiles in placement order. */
  constructor(
    private readonly root: HTMLElement,
    private readonly getTiles: () => readonly HTMLElement[],
  ) {}

  isInLayoutCycle(): boolean {
    return this.#startNextPhase !== undefined;
  }

  isAnimationEnabled(): boolean {
    const isAllowed = !isMotionReduced() && Config.getAutomationMode() !== 'enabled';
    return isAllowed && !this.#isCompleting && this.root.checkVisibility();
  }

  /** Lays out the tiles again, but lets a running cycle finish first. */
  setup(): void {
    if (this.isInLayoutCycle()) this.#isLayoutDue = true;
    else this.change({});
  }

  /**
   * Completes the running cycle and starts another one. Without animations, the new one is complete when this returns.
   */
  change({ leaving, entering, apply, end }: LayoutChange): void {
    this.finishLayoutCycle();
    this.#endBusyState = Context.getContext(this.root)
      .getBusyContext()
      .addBusyState({ description: () => `The masonry layout id='${this.root.id}' moves its tiles.` });
    entering?.classList.toggle(showFromClass, this.isAnimationEnabled());
    this.#animate(leaving ? [() => vanish(leaving)] : [], () => {
      const motions = apply?.() ?? [];
      this.#animate([...this.#layOut(), ...motions], () => {
        this.#showHeight(this.#height);
        entering?.classList.remove(showFromClass);
        this.#animate(entering ? [() => appear(entering)] : [], () => this.#finish(end));
      });
    });
  }

  /** Completes the running cycle immediately. */
  finishLayoutCycle(): void {
    // Listeners may start another cycle at the end of this one. That cycle is then also completed immediately.
    const wasCompleting = this.#isCompleting;
    this.#isCompleting = true;
    try {
      this.#startNextPhase?.();
    } finally {
      this.#isCompleting = wasCompleting;
    }
  }

  /** Lets the next move of a tile start at the position of another tile, shifted by `left` and `top` pixels. */
  startNextMoveFrom(tile: HTMLElement, other: HTMLElement, left: number, top: number): void {
    const { x, y } = this.#positions.get(other) ?? { x: 0, y: 0 };
    this.#positions.set(tile, { x: x + (this.#isMirrored ? -left : left), y: y + top });
  }

  /** Returns the cell at these window coordinates. */
  cellAt(clientX: number, clientY: number): Cell {
    const box = this.root.getBoundingClientRect();
    const { cell, start, top } = this.#grid ?? measureGrid(this.root, [], undefined);
    const x = this.#isMirrored ? box.right - clientX : clientX - box.left;
    return { column: Math.floor((x - start) / cell.width), row: Math.floor((clientY - box.top - top) / cell.height) };
  }

  /** Completes the running cycle, and ignores size changes until the next `setup`. */
  stop(): void {
    this.finishLayoutCycle();
    this.#observe(undefined);
  }

  /** Removes the positions from all tiles. */
  destroy(): void {
    this.stop();
    for (const tile of this.#positions.keys()) clearPosition(tile);
    this.#positions.clear();
    this.root.style.removeProperty('--kx-masonrylayout-height');
  }

  get #isMirrored(): boolean {
    return getComputedStyle(this.root).direction === 'rtl';
  }

  #animate(motions: readonly Motion[], next: () => void): void {
    const startNextPhase = () => {
      // The cycle may have been completed in the meantime.
      if (this.#startNextPhase !== startNextPhase) return;
      this.#startNextPhase = undefined;
      try {
        next();
      } catch (error) {
        this.#endBusy();
        throw error;
      }
    };
    this.#startNextPhase = startNextPhase;
    if (motions.length === 0 || !this.isAnimationEnabled()) startNextPhase();
    else void Promise.allSettled(motions.map((move) => move())).then(startNextPhase);
  }

  #finish(end: (() => void) | undefined): void {
    this.#endBusy();
    end?.();
    if (!this.#isLayoutDue) return;
    this.#isLayoutDue = false;
    this.setup();
  }

  #endBusy(): void {
    this.#endBusyState?.();
    this.#endBusyState = undefined;
  }

  /** Sets the new positions, and returns the moves of tiles that had another position before. */
  #layOut(): readonly Motion[] {
    if (!this.root.checkVisibility()) return [];
    const tiles = this.getTiles().filter((tile) => tile.checkVisibility());
    const grid = measureGrid(this.root, tiles, this.#grid);
    const { cells, rowCount } = pack(tiles.map(getSpan), grid.columnCount);
    const direction = this.#isMirrored ? -1 : 1;
    const previous = this.#positions;
    this.#observe(tiles[0]);
    this.#grid = grid;
    this.#positions = new Map();
    const placements = tiles.map((tile, index) => ({ tile, cell: cells[index] ?? { column: 0, row: 0 } }));
    const motions = placements.flatMap(({ tile, cell }) => {
      const x = grid.start + cell.column * grid.cell.width;
      const y = grid.top + cell.row * grid.cell.height;
      tile.style.setProperty('inset-inline-start', `${x}px`);
      tile.style.top = `${y}px`;
      this.#positions.set(tile, { x, y });
      const previousPosition = previous.get(tile);
      if (!previousPosition || Math.hypot(previousPosition.x - x, previousPosition.y - y) < 1) return [];
      return [() => moveFrom(tile, direction * (previousPosition.x - x), previousPosition.y - y)];
    });
    for (const tile of previous.keys()) if (tile.parentElement !== this.root) clearPosition(tile);
    const height = rowCount * grid.cell.height;
    // Keeps the larger height for now, because tiles that move up still cover the rows that will be removed.
    this.#showHeight(Math.max(this.#height, height));
    this.#height = height;
    this.#arrangeDocument(placements.toSorted((a, b) => compareCells(a.cell, b.cell)).map(({ tile }) => tile));
    return motions;
  }

  readonly #handleResize = (): void => this.setup();

  /** Observes a tile, since tiles can change their size while the layout doesn't, for example with larger text. */
  #observe(tile: HTMLElement | undefined): void {
    if (tile === this.#observedTile) return;
    if (this.#observedTile) removeResizeListener(this.#observedTile, this.#handleResize);
    this.#observedTile = tile;
    if (tile) addResizeListener(tile, this.#handleResize, 25, true);
  }

  #showHeight(height: number): void {
    this.root.style.setProperty('--kx-masonrylayout-height', `${height}px`);
  }

  /** Puts the tiles into their visual order in the document, which the Tab key and screen readers follow. */
  #arrangeDocument(tiles: readonly HTMLElement[]): void {
    const tileSet = new Set<Element>(tiles);
    const currentOrder = [...this.root.children].filter((child) => tileSet.has(child));
    if (currentOrder.every((tile, index) => tile === tiles[index])) return;
    restoreFocusAfter(this.root, () =>
      relocatingSlots(() => {
        tiles.forEach((tile, index) => {
          const tileAtIndex = currentOrder[index];
          if (!tileAtIndex || tileAtIndex === tile) return;
          subtreeDetached(tile);
          tileAtIndex.before(tile);
          subtreeAttached(tile);
          currentOrder.splice(currentOrder.indexOf(tile), 1);
          currentOrder.splice(index, 0, tile);
        });
      }),
    );
  }
}

function clearPosition({ style }: HTMLElement): void {
  style.removeProperty('inset-inline-start');
  style.removeProperty('top');
}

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
   * Changes the tiles once `leaving` is invisible. Can return motions in addition to those of tiles with a new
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
  #watched: HTMLElement | undefined;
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
    const isWanted = !isMotionReduced() && Config.getAutomationMode() !== 'enabled';
    return isWanted && !this.#isCompleting && this.root.checkVisibility();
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
    // Listeners may start another cycle at the end of this one. It's then also completed immediately.
    const wasHurrying = this.#isCompleting;
    this.#isCompleting = true;
    try {
      this.#startNextPhase?.();
    } finally {
      this.#isCompleting = wasHurrying;
    }
  }

  /** Puts a tile into the place of another one. Its next move starts this many pixels away from there. */
  takeOver(tile: HTMLElement, other: HTMLElement, left: number, top: number): void {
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
    this.#watch(undefined);
  }

  /** Removes the positions from all tiles. */
  destroy(): void {
    this.stop();
    for (const tile of this.#positions.keys()) clearPlace(tile);
    this.#positions.clear();
    this.root.style.removeProperty('--kx-masonrylayout-height');
  }

  get #isMirrored(): boolean {
    return getComputedStyle(this.root).direction === 'rtl';
  }

  #animate(motions: readonly Motion[], next: () => void): void {
    const goOn = () => {
      // The cycle may have been completed in the meantime.
      if (this.#startNextPhase !== goOn) return;
      this.#startNextPhase = undefined;
      try {
        next();
      } catch (error) {
        this.#release();
        throw error;
      }
    };
    this.#startNextPhase = goOn;
    if (motions.length === 0 || !this.isAnimationEnabled()) goOn();
    else void Promise.allSettled(motions.map((move) => move())).then(goOn);
  }

  #finish(end: (() => void) | undefined): void {
    this.#release();
    end?.();
    if (!this.#isLayoutDue) return;
    this.#isLayoutDue = false;
    this.setup();
  }

  #release(): void {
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
    this.#watch(tiles[0]);
    this.#grid = grid;
    this.#positions = new Map();
    const placed = tiles.map((tile, index) => ({ tile, cell: cells[index] ?? { column: 0, row: 0 } }));
    const motions = placed.flatMap(({ tile, cell }) => {
      const x = grid.start + cell.column * grid.cell.width;
      const y = grid.top + cell.row * grid.cell.height;
      tile.style.setProperty('inset-inline-start', `${x}px`);
      tile.style.top = `${y}px`;
      this.#positions.set(tile, { x, y });
      const before = previous.get(tile);
      if (!before || Math.hypot(before.x - x, before.y - y) < 1) return [];
      return [() => moveFrom(tile, direction * (before.x - x), before.y - y)];
    });
    for (const tile of previous.keys()) if (tile.parentElement !== this.root) clearPlace(tile);
    const height = rowCount * grid.cell.height;
    // Tiles that move up are still in the rows that will be removed.
    this.#showHeight(Math.max(this.#height, height));
    this.#height = height;
    this.#arrangeDocument(placed.toSorted((a, b) => compareCells(a.cell, b.cell)).map(({ tile }) => tile));
    return motions;
  }

  readonly #followSize = (): void => this.setup();

  /** Observes a tile, since tiles can change their size while the layout doesn't, for example with larger text. */
  #watch(tile: HTMLElement | undefined): void {
    if (tile === this.#watched) return;
    if (this.#watched) removeResizeListener(this.#watched, this.#followSize);
    this.#watched = tile;
    if (tile) addResizeListener(tile, this.#followSize, 25, true);
  }

  #showHeight(height: number): void {
    this.root.style.setProperty('--kx-masonrylayout-height', `${height}px`);
  }

  /** Puts the tiles into their visual order in the document, which the Tab key and screen readers follow. */
  #arrangeDocument(tiles: readonly HTMLElement[]): void {
    const wanted = new Set<Element>(tiles);
    const present = [...this.root.children].filter((child) => wanted.has(child));
    if (present.every((tile, index) => tile === tiles[index])) return;
    restoreFocusAfter(this.root, () =>
      relocatingSlots(() => {
        tiles.forEach((tile, index) => {
          const other = present[index];
          if (!other || other === tile) return;
          subtreeDetached(tile);
          other.before(tile);
          subtreeAttached(tile);
          present.splice(present.indexOf(tile), 1);
          present.splice(index, 0, tile);
        });
      }),
    );
  }
}

function clearPlace({ style }: HTMLElement): void {
  style.removeProperty('inset-inline-start');
  style.removeProperty('top');
}

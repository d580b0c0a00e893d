import { isMotionReduced } from '../../kernel/animation/motion.ts';
import { Context } from '../../kernel/busy/context.ts';
import { addResizeListener, removeResizeListener } from '../../kernel/dom/domUtils.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { relocatingSlots } from '../../widget/slotRelocation.ts';
import { subtreeAttached, subtreeDetached } from '../../widget/subtrees.ts';
import { restoringFocus } from '../filmstrip/stripFocus.ts';
import { type Grid, measureGrid } from './grid.ts';
import { type Cell, compareCells, pack } from './packing.ts';
import { appear, type Motion, moveFrom, vanish } from './tileMotion.ts';
import { getSpan } from './tileSizes.ts';

const showFromClass = 'kx-masonrylayout-tile-transition-show-from';

/** One cycle of the layout: a tile goes, the others take their new places, another one comes. */
export interface LayoutChange {
  readonly leaving?: HTMLElement;
  readonly entering?: HTMLElement;
  /** Changes the tiles once `leaving` is out of sight. May return motions besides those of tiles with a new place. */
  apply?(): readonly Motion[];
  /** Called when nothing moves any more. */
  end?(): void;
}

/** From the edges at which a line of text and the page begin. */
interface Position {
  readonly x: number;
  readonly y: number;
}

/** Places tiles on a grid of equal cells, and moves them there. */
export class MasonryLayoutEngine {
  #positions = new Map<HTMLElement, Position>();
  #grid: Grid | undefined;
  #height = 0;
  #watched: HTMLElement | undefined;
  /** Leads to the next phase of the running cycle. */
  #goOn: (() => void) | undefined;
  #isHurrying = false;
  #isLayoutDue = false;
  #endBusyState: (() => void) | undefined;

  /** `getTiles` returns the tiles in the order in which they are placed. */
  constructor(
    private readonly root: HTMLElement,
    private readonly getTiles: () => readonly HTMLElement[],
  ) {}

  isInLayoutCycle(): boolean {
    return this.#goOn !== undefined;
  }

  isAnimationEnabled(): boolean {
    const isWanted = !isMotionReduced() && Config.getAutomationMode() !== 'enabled';
    return isWanted && !this.#isHurrying && this.root.checkVisibility();
  }

  /** Lays the tiles out again, after the running cycle if there is one. */
  setup(): void {
    if (this.isInLayoutCycle()) this.#isLayoutDue = true;
    else this.change({});
  }

  /** Finishes the running cycle, and begins another one. Without animation it is over when this returns. */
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

  /** Brings the running cycle to its end at once. */
  finishLayoutCycle(): void {
    // Listeners for the end may begin another cycle, which is then over at once, too.
    const wasHurrying = this.#isHurrying;
    this.#isHurrying = true;
    try {
      this.#goOn?.();
    } finally {
      this.#isHurrying = wasHurrying;
    }
  }

  /** Has a tile take the place of another, but begin its next move this far away from it. */
  takeOver(tile: HTMLElement, other: HTMLElement, left: number, top: number): void {
    const { x, y } = this.#positions.get(other) ?? { x: 0, y: 0 };
    this.#positions.set(tile, { x: x + (this.#isMirrored ? -left : left), y: y + top });
  }

  /** The cell at a place in the window. */
  cellAt(clientX: number, clientY: number): Cell {
    const box = this.root.getBoundingClientRect();
    const { cell, start, top } = this.#grid ?? measureGrid(this.root, [], undefined);
    const x = this.#isMirrored ? box.right - clientX : clientX - box.left;
    return { column: Math.floor((x - start) / cell.width), row: Math.floor((clientY - box.top - top) / cell.height) };
  }

  /** Ends what it does by itself, until the next `setup`. */
  stop(): void {
    this.finishLayoutCycle();
    this.#watch(undefined);
  }

  /** Leaves the tiles as they were before they were placed. */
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
      // The cycle may have been finished in the meantime.
      if (this.#goOn !== goOn) return;
      this.#goOn = undefined;
      try {
        next();
      } catch (error) {
        this.#release();
        throw error;
      }
    };
    this.#goOn = goOn;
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

  /** Writes the new places, and returns the moves of the tiles that stood elsewhere. */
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
    // Tiles on their way up are still in the rows that go.
    this.#showHeight(Math.max(this.#height, height));
    this.#height = height;
    this.#arrangeDocument(placed.toSorted((a, b) => compareCells(a.cell, b.cell)).map(({ tile }) => tile));
    return motions;
  }

  readonly #followSize = (): void => this.setup();

  /** Tiles can change their size while the layout keeps its own, as they do when the user wants larger text. */
  #watch(tile: HTMLElement | undefined): void {
    if (tile === this.#watched) return;
    if (this.#watched) removeResizeListener(this.#watched, this.#followSize);
    this.#watched = tile;
    if (tile) addResizeListener(tile, this.#followSize, 25, true);
  }

  #showHeight(height: number): void {
    this.root.style.setProperty('--kx-masonrylayout-height', `${height}px`);
  }

  /** The Tab key and screen readers go through the tiles as the user sees them. */
  #arrangeDocument(tiles: readonly HTMLElement[]): void {
    const wanted = new Set<Element>(tiles);
    const present = [...this.root.children].filter((child) => wanted.has(child));
    if (present.every((tile, index) => tile === tiles[index])) return;
    restoringFocus(this.root, () =>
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

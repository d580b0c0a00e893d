import type { MasonryLayoutEngine } from './masonryLayoutEngine.ts';

/** Members of the layout that dragging and the context menu use. */
export interface TileHost {
  readonly root: HTMLElement;
  readonly engine: MasonryLayoutEngine;
  /** In placement order. */
  getTiles(): readonly HTMLElement[];
  /** Lays out the tiles in this order. `end` is called when they have stopped moving. */
  arrange(tiles: readonly HTMLElement[], end?: () => void): void;
  /** Returns the tile that contains the target. */
  getTile(target: EventTarget | null): HTMLElement | undefined;
  /** Returns the reorder handle that contains the target. */
  getHandle(target: EventTarget | null): HTMLElement | undefined;
  /** Tiles without a handle can't be moved, and others can't be put in their place. */
  hasHandle(tile: HTMLElement): boolean;
  /** Returns false if a listener prevented the event's default. */
  askToReorder(tile: HTMLElement, event: Event): boolean;
  notifyReordered(tile: HTMLElement, fromIndex: number, event: Event): void;
}

import type { MasonryLayoutEngine } from './masonryLayoutEngine.ts';

/** What the ways to reorder tiles need of the layout. */
export interface TileHost {
  readonly root: HTMLElement;
  readonly engine: MasonryLayoutEngine;
  /** In the order in which they are placed. */
  getTiles(): readonly HTMLElement[];
  /** Lays out the tiles in this order, and calls back when they have arrived. */
  arrange(tiles: readonly HTMLElement[], end?: () => void): void;
  /** The tile that holds this. */
  getTile(target: EventTarget | null): HTMLElement | undefined;
  /** The reorder handle that holds this. */
  getHandle(target: EventTarget | null): HTMLElement | undefined;
  /** Users can't move tiles without one, nor put others in their place. */
  hasHandle(tile: HTMLElement): boolean;
  /** False when a listener wants the tile to stay. */
  askToReorder(tile: HTMLElement, event: Event): boolean;
  tellReordered(tile: HTMLElement, fromIndex: number, event: Event): void;
}

import { fadeIn, fadeOut, slideIn, zoomIn, zoomOut } from '../../kernel/animation/animationUtils.ts';
import { play, withEnterTiming } from '../../kernel/animation/play.ts';

/** Starts to move a tile. The promise settles when the tile has arrived. */
export type Motion = () => Promise<unknown>;

export const appear = (tile: HTMLElement) => Promise.all([fadeIn(tile), zoomIn(tile)]);

export const vanish = (tile: HTMLElement) => Promise.all([fadeOut(tile), zoomOut(tile)]);

/**
 * Slides a tile to its current position from the previous one, which was `x` and `y` pixels away. If the tile is still
 * moving, the new animation adds to the old one, so the tile doesn't jump.
 */
export const moveFrom = (tile: HTMLElement, x: number, y: number) =>
  slideIn(tile, { offsetX: `${x}px`, offsetY: `${y}px` });

const resizingTiles = new WeakSet<HTMLElement>();

/** Whether the size of a tile is being animated, and so can't be measured. */
export const isResizing = (tile: HTMLElement): boolean => resizingTiles.has(tile);

const resizeFrom = (width: number, height: number) =>
  withEnterTiming((tile, options) => {
    const { offsetWidth, offsetHeight } = tile;
    const frames = { width: [`${width}px`, `${offsetWidth}px`], height: [`${height}px`, `${offsetHeight}px`] } as const;
    return play(tile, frames, options);
  });

/**
 * Returns a motion that animates a tile from the size that it has now, before the caller changes it, to its new size.
 */
export function resizeFromNow(tile: HTMLElement): Motion {
  const { offsetWidth, offsetHeight } = tile;
  return async () => {
    const finished = resizeFrom(offsetWidth, offsetHeight)(tile, {});
    resizingTiles.add(tile);
    (await finished).revert();
    resizingTiles.delete(tile);
  };
}

import { fadeIn, fadeOut, slideIn, zoomIn, zoomOut } from '../../kernel/animation/animationUtils.ts';
import { play, withEnterTiming } from '../../kernel/animation/play.ts';

/** Starts to move a tile. The promise settles when the tile has arrived. */
export type Motion = () => Promise<unknown>;

export const appear = (tile: HTMLElement) => Promise.all([fadeIn(tile), zoomIn(tile)]);

export const vanish = (tile: HTMLElement) => Promise.all([fadeOut(tile), zoomOut(tile)]);

/**
 * Moves a tile to its current position from the previous one, which was `x` and `y` pixels away. A tile that's still
 * moving continues from where the user sees it, since such moves add up.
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

/** Animates a tile from its size now to the size that it has when the motion starts. */
export function resizeFromNow(tile: HTMLElement): Motion {
  const { offsetWidth, offsetHeight } = tile;
  return async () => {
    const finished = resizeFrom(offsetWidth, offsetHeight)(tile, {});
    resizingTiles.add(tile);
    (await finished).revert();
    resizingTiles.delete(tile);
  };
}

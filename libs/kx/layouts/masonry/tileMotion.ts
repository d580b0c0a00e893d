import { fadeIn, fadeOut, slideIn, zoomIn, zoomOut } from '../../kernel/animation/animationUtils.ts';
import { entering, play } from '../../kernel/animation/play.ts';

/** Begins to move a tile. Settles when the tile has arrived. */
export type Motion = () => Promise<unknown>;

export const appear = (tile: HTMLElement) => Promise.all([fadeIn(tile), zoomIn(tile)]);

export const vanish = (tile: HTMLElement) => Promise.all([fadeOut(tile), zoomOut(tile)]);

/**
 * Moves a tile to where it stands from where it stood before, `x` and `y` away. A tile that is still on its way goes on
 * from where the user sees it, since such moves add up.
 */
export const moveFrom = (tile: HTMLElement, x: number, y: number) =>
  slideIn(tile, { offsetX: `${x}px`, offsetY: `${y}px` });

const resizing = new WeakSet<HTMLElement>();

/** Whether a tile is on its way to another size, so that its own can't be measured. */
export const isResizing = (tile: HTMLElement): boolean => resizing.has(tile);

const growFrom = (width: number, height: number) =>
  entering((tile, options) => {
    const { offsetWidth, offsetHeight } = tile;
    const frames = { width: [`${width}px`, `${offsetWidth}px`], height: [`${height}px`, `${offsetHeight}px`] } as const;
    return play(tile, frames, options);
  });

/** Lets a tile grow or shrink from the size it has now to the one it has when the motion begins. */
export function resizeFromNow(tile: HTMLElement): Motion {
  const { offsetWidth, offsetHeight } = tile;
  return async () => {
    const growing = growFrom(offsetWidth, offsetHeight)(tile, {});
    resizing.add(tile);
    (await growing).drop();
    resizing.delete(tile);
  };
}

import { isMotionReduced } from '../../../kernel/animation/motion.ts';
import { type Frames, play } from '../../../kernel/animation/play.ts';
import { rememberItems } from '../../../kernel/dom/clickPressedItem.ts';
import type { GridHost } from '../host.ts';
import { type DrawnInRows, drawnInRows, type PreviousPosition, recordPositions } from './rowPositions.ts';

const duration = '240ms';
const enterTiming = { duration, timingFunction: 'cubic-bezier(0.2, 0.8, 0.2, 1)' };
const leaveTiming = { duration, timingFunction: 'ease-in' };

/**
 * Remembers the positions of the visible rows. Call the returned function after a change: it moves rows to their new
 * positions, fades in new ones and fades out removed ones. If everything is redrawn, nothing fades out, and rows in
 * groups don't move, since the groups may contain other rows by then.
 */
export function prepareRowMotion(host: GridHost, cause: 'changed' | 'redrawn' = 'changed'): () => void {
  rememberItems(host.frame.databody);
  const isNested = host.headers.levelCount('row') > 1 || host.headers.levelCount('rowEnd') > 1;
  const isRedrawn = cause === 'redrawn';
  if (isMotionReduced() || host.parts.rowMove.isDropped || (isRedrawn && isNested)) return () => {};
  const previousPositions = recordPositions(host, isNested);
  const previousEnd = host.windows.row.total - host.parts.viewport.top;
  return () => {
    const { height, top } = host.parts.viewport;
    const isVisible = (position: Pick<PreviousPosition, 'top' | 'size'>) =>
      position.top + position.size > 0 && position.top < height;
    const currentElements = [...drawnInRows(host)];
    const moves = currentElements.flatMap((drawn) => {
      const previous = previousPositions.find(drawn);
      if (previous === 'unclear') return [];
      if (previous && previous.element !== drawn.element) continueMotion(previous, drawn.element);
      const wasVisible = previous !== undefined && isVisible(previous);
      if (!(wasVisible || isVisible(drawn))) return [];
      const frames = previous ? framesOf(previous, drawn, wasVisible ? Number.POSITIVE_INFINITY : height) : appear;
      return frames ? move(drawn.element, frames, isRedrawn ? leaveTiming : enterTiming) : [];
    });
    const removed = isRedrawn ? [] : previousPositions.findRemoved(currentElements).filter(isVisible);
    for (const position of removed) moves.push(fadeOut(host, position));
    // Shrinks the grid gradually. Otherwise, removed rows at the end of the data would be cut off before they have
    // faded out.
    const [previousHeight, newHeight] = [Math.min(previousEnd, height), host.windows.row.total - top];
    if (removed.length > 0 && newHeight < previousHeight) {
      moves.push(
        move(host.frame.bands.middle, { minBlockSize: [`${previousHeight}px`, `${newHeight}px`] }, leaveTiming),
      );
    }
    if (moves.length > 0) void host.tasks.run('moving rows', () => Promise.all(moves));
  };
}

/** New rows appear behind the ones that make room for them, which the user still sees there. */
const appear: Frames = { opacity: ['0', '1'], zIndex: ['-1', '-1'] };

async function move(element: HTMLElement, frames: Frames, timing: typeof enterTiming): Promise<void> {
  const ended = await play(element, frames, timing);
  ended.revert();
}

/**
 * Returns the animation from the old to the new position. Elements from far away start just outside the visible area.
 */
function framesOf(
  previous: PreviousPosition,
  { top, size, element, kind }: DrawnInRows,
  maxDistance: number,
): Frames | undefined {
  const distance = Math.max(-maxDistance, Math.min(previous.top - top, maxDistance));
  const growth = Math.max(-maxDistance, Math.min(previous.size - size, maxDistance));
  const isSame = kind !== 'cell' || previous.element === element;
  const frames = {
    ...(Math.abs(distance) >= 1 && { transform: [`translateY(${distance}px)`, 'translateY(0)'] as const }),
    ...(isSame && Math.abs(growth) >= 1 && { blockSize: [`${size + growth}px`, `${size}px`] as const }),
  };
  return Object.keys(frames).length > 0 ? frames : undefined;
}

/**
 * Headers in groups are redrawn with each inserted row, even while they move. Continues the animations of the old
 * element on the new one.
 */
function continueMotion({ motions }: PreviousPosition, element: HTMLElement): void {
  for (const { effect, currentTime, finished } of motions) {
    if (!(effect instanceof KeyframeEffect)) continue;
    const timing = { ...effect.getTiming(), composite: effect.composite };
    const motion = element.animate(effect.getKeyframes(), timing);
    motion.currentTime = currentTime;
    const end = () => motion.cancel();
    finished.then(end, end);
  }
}

/** Fades out a removed element in its old position, behind the rows that take its place. */
async function fadeOut({ parts }: GridHost, { element, parent, top }: PreviousPosition): Promise<void> {
  element.style.insetBlockStart = `${top + parts.viewport.top - parts.blocks.origin.row}px`;
  element.inert = true;
  parent?.prepend(element);
  const ended = await play(element, { opacity: ['1', '0'] }, leaveTiming);
  element.remove();
  ended.revert();
}

import { isMotionReduced } from '../../../kernel/animation/motion.ts';
import { type Frames, play } from '../../../kernel/animation/play.ts';
import type { GridHost } from '../host.ts';
import { type DrawnInRows, drawnInRows, type PreviousPosition, recordPositions } from './rowStands.ts';

const duration = '240ms';
const coming = { duration, timingFunction: 'cubic-bezier(0.2, 0.8, 0.2, 1)' };
const leaving = { duration, timingFunction: 'ease-in' };

/**
 * Remembers the positions of the visible rows. Call the returned function after a change: it moves rows to their new
 * positions, fades in new ones and fades out removed ones. If everything is redrawn, nothing fades out, and rows in
 * groups don't move, since the groups may contain other rows by then.
 */
export function prepareRowMotion(host: GridHost, how: 'changed' | 'redrawn' = 'changed'): () => void {
  const isNested = host.headers.levelCount('row') > 1 || host.headers.levelCount('rowEnd') > 1;
  const isRedrawn = how === 'redrawn';
  if (isMotionReduced() || host.parts.rowMove.isDropped || (isRedrawn && isNested)) return () => {};
  const before = recordPositions(host, isNested);
  const end = host.windows.row.total - host.parts.viewport.top;
  return () => {
    const { height, top } = host.parts.viewport;
    const isVisible = (stand: Pick<PreviousPosition, 'top' | 'size'>) =>
      stand.top + stand.size > 0 && stand.top < height;
    const now = [...drawnInRows(host)];
    const moves = now.flatMap((drawn) => {
      const from = before.find(drawn);
      if (from === 'unclear') return [];
      if (from && from.element !== drawn.element) continueMotion(from, drawn.element);
      const wasVisible = from !== undefined && isVisible(from);
      if (!(wasVisible || isVisible(drawn))) return [];
      const frames = from ? framesOf(from, drawn, wasVisible ? Number.POSITIVE_INFINITY : height) : appear;
      return frames ? move(drawn.element, frames, isRedrawn ? leaving : coming) : [];
    });
    const removed = isRedrawn ? [] : before.findRemoved(now).filter(isVisible);
    for (const stand of removed) moves.push(fadeOut(host, stand));
    // Otherwise rows at the end of the data would be cut off before they have faded out.
    const [from, to] = [Math.min(end, height), host.windows.row.total - top];
    if (removed.length > 0 && to < from) {
      moves.push(move(host.frame.bands.middle, { minBlockSize: [`${from}px`, `${to}px`] }, leaving));
    }
    if (moves.length > 0) void host.tasks.during('moving rows', () => Promise.all(moves));
  };
}

const appear: Frames = { opacity: ['0', '1'] };

async function move(element: HTMLElement, frames: Frames, timing: typeof coming): Promise<void> {
  const ended = await play(element, frames, timing);
  ended.revert();
}

/**
 * Returns the animation from the old to the new position. Elements from far away start just outside the visible area.
 */
function framesOf(from: PreviousPosition, { top, size, element, kind }: DrawnInRows, most: number): Frames | undefined {
  const distance = Math.max(-most, Math.min(from.top - top, most));
  const growth = Math.max(-most, Math.min(from.size - size, most));
  const isSame = kind !== 'cell' || from.element === element;
  const frames = {
    ...(Math.abs(distance) >= 1 && { transform: [`translateY(${distance}px)`, 'translateY(0)'] as const }),
    ...(isSame && Math.abs(growth) >= 1 && { blockSize: [`${size + growth}px`, `${size}px`] as const }),
  };
  return Object.keys(frames).length > 0 ? frames : undefined;
}

/**
 * Headers in groups are redrawn with each inserted row, even while they move. Continues the animations on the new
 * element, and ends them with the previous ones.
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

/** Fades out a removed element in its old position, below the rows that take its place. */
async function fadeOut({ parts }: GridHost, { element, parent, top }: PreviousPosition): Promise<void> {
  element.style.insetBlockStart = `${top + parts.viewport.top - parts.blocks.origin.row}px`;
  element.inert = true;
  parent?.prepend(element);
  const ended = await play(element, { opacity: ['1', '0'] }, leaving);
  element.remove();
  ended.revert();
}

/** Converts a CSS time such as "150ms" or "0.2s" to milliseconds. Returns 0 for other text. */
export function toMilliseconds(time: string): number {
  const value = Number.parseFloat(time);
  if (!Number.isFinite(value)) return 0;
  return time.trim().endsWith('ms') ? value : value * 1000;
}

/**
 * Returns the end of the last of several animations. If one list is shorter than the other, its values are repeated.
 */
function endOfLast(delays: string, durations: string): number {
  const delayList = delays.split(',').map(toMilliseconds);
  const durationList = durations.split(',').map(toMilliseconds);
  const count = Math.max(delayList.length, durationList.length);
  const ends = Array.from({ length: count }, (_, index) => {
    const duration = durationList[index % durationList.length] ?? 0;
    return duration > 0 ? duration + (delayList[index % delayList.length] ?? 0) : 0;
  });
  return Math.max(...ends);
}

type Times = Pick<
  CSSStyleDeclaration,
  'animationDelay' | 'animationDuration' | 'transitionDelay' | 'transitionDuration'
>;

/** Returns the total time of an element's CSS animations and transitions, in milliseconds. */
export function timeOfStyles(style: Times): number {
  return Math.max(
    endOfLast(style.animationDelay, style.animationDuration),
    endOfLast(style.transitionDelay, style.transitionDuration),
  );
}

/** The milliseconds of a time in a style sheet, such as "150ms" or "0.2s"; 0 for what is no time. */
export function toMilliseconds(time: string): number {
  const value = Number.parseFloat(time);
  if (!Number.isFinite(value)) return 0;
  return time.trim().endsWith('ms') ? value : value * 1000;
}

/** When the last of several movements ends. They share a list of delays and one of durations, the shorter one repeated. */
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

/** How long the style sheet moves an element, in milliseconds. */
export function timeOfStyles(style: Times): number {
  return Math.max(
    endOfLast(style.animationDelay, style.animationDuration),
    endOfLast(style.transitionDelay, style.transitionDuration),
  );
}

/**
 * Returns the next stop of the Tab key in a popup that keeps the focus inside. This can be the popup itself. Undefined
 * if the browser moves the focus by itself.
 */
export function nextTabStop<Stop>(
  stops: readonly Stop[],
  active: Stop | 'popup' | undefined,
  isBackwards: boolean,
): Stop | 'popup' | undefined {
  const [first] = stops;
  const last = stops.at(-1);
  const [end, start] = isBackwards ? [first, last] : [last, first];
  const leavesContent = active === end || (isBackwards && active === 'popup');
  if (!leavesContent) return undefined;
  return start === active ? 'popup' : start;
}

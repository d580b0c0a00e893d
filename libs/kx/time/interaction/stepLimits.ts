import type { DragKind } from './dragKind.ts';

export interface Span {
  readonly start: number;
  readonly end: number;
}

/**
 * Whether an arrow key may change an item to these times. A moved item must touch the range, so that users can always
 * move it back. A start or end can't leave the range, but can return to it.
 */
export function isStepAllowed(
  kind: DragKind,
  direction: 'next' | 'previous',
  { start, end }: Span,
  range: Span,
  leastDuration = 0,
): boolean {
  const isLater = direction === 'next';
  if (kind === 'move') return isLater ? start <= range.end : end >= range.start;
  if ((kind === 'start') === isLater) return end - start >= leastDuration;
  return isLater ? end <= range.end : start >= range.start;
}

import type { DragKind } from './dragKind.ts';

export interface Span {
  readonly start: number;
  readonly end: number;
}

/**
 * Whether an arrow key may move an item to these times. It can extend beyond the range, but must stay in contact with
 * it, so that users can always move it back. Only the end that moves counts, and only the limit in its direction.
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

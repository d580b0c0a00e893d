import type { DragKind } from './dragKind.ts';

export interface Span {
  readonly start: number;
  readonly end: number;
}

/**
 * Whether an arrow may take an item to these times. It can stand out of the range, but not lie beside it, and is never left where
 * it can't come back from. Only the end that moves counts, and only the limit to which it moves.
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

import { type CountBy, calcLength, filter } from '../utils/lengthFilter.ts';

/**
 * Returns the part of a typed or pasted text that fits. If it's too long, only the added text is shortened, so that
 * nobody loses the end of their text by typing in the middle.
 */
export function limitTypedText(previous: string, proposed: string, max: number | undefined, countBy?: CountBy): string {
  const cut = filter(proposed, max, countBy);
  if (cut === proposed || max === undefined) return proposed;
  const before = [...previous];
  const after = [...proposed];
  const head = countSame(before, after);
  const tail = countSame(before.slice(head).reverse(), after.slice(head).reverse());
  const start = after.slice(0, head).join('');
  const end = after.slice(after.length - tail).join('');
  const room = max - calcLength(start + end, countBy);
  if (room < 0) return cut;
  const added = after.slice(head, after.length - tail).join('');
  return start + (room > 0 ? filter(added, room, countBy) : '') + end;
}

function countSame(first: readonly string[], second: readonly string[]): number {
  const differing = first.findIndex((character, at) => character !== second[at]);
  return differing < 0 ? first.length : differing;
}

import { type CountBy, calcLength, filter } from '../utils/lengthFilter.ts';

/**
 * Returns the part of a typed or pasted text that fits. If it's too long, only the added text is shortened, so that
 * nobody loses the end of their text by typing in the middle.
 */
export function limitTypedText(previous: string, proposed: string, max: number | undefined, countBy?: CountBy): string {
  const truncated = filter(proposed, max, countBy);
  if (truncated === proposed || max === undefined) return proposed;
  const previousCharacters = [...previous];
  const proposedCharacters = [...proposed];
  const headLength = countSameAtStart(previousCharacters, proposedCharacters);
  const tailLength = countSameAtStart(
    previousCharacters.slice(headLength).reverse(),
    proposedCharacters.slice(headLength).reverse(),
  );
  const start = proposedCharacters.slice(0, headLength).join('');
  const end = proposedCharacters.slice(proposedCharacters.length - tailLength).join('');
  const remainingLength = max - calcLength(start + end, countBy);
  if (remainingLength < 0) return truncated;
  const added = proposedCharacters.slice(headLength, proposedCharacters.length - tailLength).join('');
  return start + (remainingLength > 0 ? filter(added, remainingLength, countBy) : '') + end;
}

function countSameAtStart(first: readonly string[], second: readonly string[]): number {
  const differing = first.findIndex((character, index) => character !== second[index]);
  return differing < 0 ? first.length : differing;
}

import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { describesSomething } from '../language/ignoredWords.ts';
import { hasWordStart } from '../language/phrases.ts';
import { textOf } from './rows.ts';

/** Matches places and companies, as in "Hugh Twomey in Nenagh". */
const placePattern =
  /\b(?:in|at|from|of|with) (?:the )?((?:(?!(?:on|at|by|before|about|and|to|next|tomorrow)\b)[\p{L}’'-]+ ?){1,4})/giu;

/**
 * Returns the people or companies whom the other words of the utterance describe, as in "send the drawings to Hugh
 * Twomey in Nenagh". Undefined if these words fit none of them, or all.
 */
export function findDescribedOwners(owners: CollectionOfRows | undefined, query: string): CollectionOfRows | undefined {
  const rows = owners?.rows ?? [];
  for (const [, place = ''] of query.matchAll(placePattern)) {
    const words = place.trim().split(/\s+/).filter(describesSomething);
    const found = rows.filter((row) => words.length > 0 && words.every((word) => hasWordStart(textOf(row), word)));
    if (found.length > 0 && found.length < rows.length)
      return Object.assign(new CollectionOfRows(), { rows: found, querySuccessful: true });
  }
  return undefined;
}

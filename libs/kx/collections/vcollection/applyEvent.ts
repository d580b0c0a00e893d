import { applyMutationToRead } from '../../providers/applyMutation.ts';
import type { Item } from '../../providers/contract.ts';
import type { AdditionPart, MutationDetail } from '../../providers/events.ts';
import { itemsOf } from '../../providers/iteration.ts';

const hasPlaces = ({ indexes, addBeforeKeys }: AdditionPart) => indexes !== undefined || addBeforeKeys !== undefined;

/** Applies an event to the rows. New rows without a place are appended, but only if all rows have been loaded. */
export function applyEvent(
  items: readonly Item[],
  { remove, add, update }: MutationDetail,
  areAllLoaded: boolean,
): readonly Item[] {
  const placed = add && hasPlaces(add) ? add : undefined;
  const result = applyMutationToRead(items, { remove, add: placed, update }, areAllLoaded) ?? items;
  const { data, metadata } = add ?? {};
  return areAllLoaded && !placed && data && metadata ? result.concat(itemsOf({ data, metadata })) : result;
}

/*
 * Sorts records by their payloads, using a comparison built from the criteria and the type's
 * attributes.
 */
import { type ChildSortCriterion, createComparison } from '../model/childSort.ts';
import type { TypeDefinition } from '../model/typeDefinition.ts';
import type { ObjectDescrip } from './descriptors/objectDescrip.ts';

/** Returns the records in the order of the criteria. */
export function sortRecords(
  records: readonly ObjectDescrip[],
  criteria: readonly ChildSortCriterion[],
  { attributes }: TypeDefinition,
): readonly ObjectDescrip[] {
  const compare = createComparison(criteria, attributes);
  // Without a comparison, callers get the input array itself, not a copy. `toSorted` leaves the
  // input unchanged.
  return compare ? records.toSorted((one, other) => compare(one.getPayload(), other.getPayload())) : records;
}

import { type ChildSortCriterion, sortItems } from '../model/childSort.ts';
import type { TypeDefinition } from '../model/typeDefinition.ts';
import type { ObjectDescrip } from './descriptors/objectDescrip.ts';

/** Returns the records in the order of the criteria. */
export function sortRecords(
  records: readonly ObjectDescrip[],
  criteria: readonly ChildSortCriterion[],
  { attributes }: TypeDefinition,
): readonly ObjectDescrip[] {
  const byValues = new Map(records.map((record) => [record.getPayload(), record]));
  const sorted = [...byValues.keys()];
  sortItems(sorted, criteria, attributes);
  return sorted.flatMap((values) => byValues.get(values) ?? []);
}

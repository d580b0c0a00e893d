/*
 * Builds the details of a change event from the written value and the flags of the write.
 */
import { getNestedValue } from '../../elements/propertyValues.ts';
import type { OptionChange, OptionFlags } from './flags.ts';

/** Returns the event details for an option that was written. */
export function describeChange(
  option: string,
  value: unknown,
  previousValue: unknown,
  { _context: context = {}, subproperty }: OptionFlags,
): OptionChange {
  // An explicit `writeback: false` wins even if there is an original event.
  const writeback = context.writeback ?? context.originalEvent !== undefined;
  // Extra data comes first, so it can't replace the standard members. The same holds for
  // `writeback` in the metadata.
  return {
    ...context.extraData,
    option,
    value,
    previousValue,
    ...(subproperty && {
      subproperty: { ...subproperty, previousValue: getNestedValue(previousValue, subproperty.path) },
    }),
    updatedFrom: context.internalSet ? 'internal' : 'external',
    optionMetadata: {
      ...context.optionMetadata,
      writeback: writeback ? 'shouldWrite' : 'shouldNotWrite',
      ...(context.readOnly && { readOnly: true }),
    },
  };
}

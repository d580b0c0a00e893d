import { compileFilter, type Matcher } from './compile.ts';
import type { Filter, FilterCriterion, FilterDefinition, FilterOptions, RowFilter } from './definition.ts';

export interface FilterRequest {
  readonly filterDef: FilterDefinition;
  readonly filterOptions?: FilterOptions | undefined;
}

export const FilterFactory = {
  getFilter({ filterDef, filterOptions }: FilterRequest): Filter {
    const textFilterAttributes = filterOptions?.textFilterAttributes ?? filterDef.textFilterAttributes;
    let matches: Matcher | undefined;
    return {
      ...filterDef,
      textFilterAttributes,
      filter(row) {
        matches ??= compileFilter(filterDef, textFilterAttributes);
        return matches(row) === true;
      },
    };
  },
} as const;

/**
 * Returns the filter for the rows of a provider. Text filters search the fields in the provider's options, if there are
 * any.
 */
export function filterOf(criterion: FilterCriterion, options?: FilterOptions): Filter | RowFilter {
  if (criterion.op === undefined && criterion.text === undefined) return criterion;
  return FilterFactory.getFilter({ filterDef: criterion, filterOptions: options });
}

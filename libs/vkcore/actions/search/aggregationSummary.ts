import { searchInfo } from '../../search/service/searchHooks.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readOnce } from '../answers.ts';
import { phaseAt } from '../phases.ts';

/** Parameters for counting the records that meet the criteria, grouped by ranges of an attribute. */
export interface CountingParameters {
  /** A value and an operator for each attribute. */
  readonly queryCriteria: Readonly<Record<string, readonly [value: unknown, operator: string]>>;
  readonly aggregationType: string;
  readonly aggregationAttributes: {
    readonly aggregationAttribute: string;
    readonly ranges: readonly { readonly key: string; readonly from: unknown; readonly to: unknown }[];
  };
}

/** Counts records without fetching them. Resolves when the counts are shown. */
export function aggregationSummary(
  key: string,
  { objectName, limit = 0 }: { readonly objectName: string; readonly limit?: number },
  { queryCriteria, aggregationType, aggregationAttributes }: CountingParameters,
): FunctionAction<Promise<void>> {
  const { aggregationAttribute: attribute } = aggregationAttributes;
  return readOnce(phaseAt('AGGREGATION_SUMMARY', { key, attribute }), () =>
    searchInfo.getElasticAggregation(objectName, aggregationType, aggregationAttributes, queryCriteria, limit),
  );
}

export { Overview } from './overview.ts';
export { OverviewDefaults } from './overviewDefaults.ts';
export type { OverviewOptions, OverviewStyle } from './overviewOptions.ts';
export {
  OverviewParser,
  type OverviewProperties,
  type OverviewTick,
  type OverviewTimeRange,
} from './overviewParser.ts';
export { OverviewUtils } from './overviewUtils.ts';

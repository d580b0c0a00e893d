export {
  GroupingDataProvider,
  type GroupingDataProviderOptions,
  type Section,
} from '../providers/grouping/groupingDataProvider.ts';

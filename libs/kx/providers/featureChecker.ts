import type { DataProvider, TreeDataProvider } from './contract.ts';

/** Recognizes providers by their methods, not by their class. */
export const DataProviderFeatureChecker = {
  isDataProvider(value: unknown): value is DataProvider {
    return typeof value === 'object' && value !== null && 'fetchFirst' in value;
  },

  isTreeDataProvider(value: unknown): value is TreeDataProvider {
    return typeof value === 'object' && value !== null && 'getChildDataProvider' in value;
  },
} as const;

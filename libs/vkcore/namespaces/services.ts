export { PerformanceLogSyncProvider } from '../usage/performanceLogSyncProvider.ts';
export { UsageStatisticsProvider } from '../usage/usageStatisticsProvider.ts';
export { UserActionStatisticsProvider } from '../usage/userActionStatisticsProvider.ts';

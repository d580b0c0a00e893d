export { RESTVersionProvider } from '../connection/restVersionProvider.ts';
export { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
export { UserPreferencesProvider } from '../stores/userPreferencesProvider.ts';
export { PerformanceLogSyncProvider } from '../usage/performanceLogSyncProvider.ts';
export { UsageStatisticsProvider } from '../usage/usageStatisticsProvider.ts';
export { UserActionStatisticsProvider } from '../usage/userActionStatisticsProvider.ts';

import { CoreSession } from '../model/coreSession.ts';
import { PerformanceLogSyncProvider } from '../usage/performanceLogSyncProvider.ts';
import { uploadDueLogs } from '../usage/uploadDueLogs.ts';
import { UsageStatisticsProvider } from '../usage/usageStatisticsProvider.ts';
import { UserActionStatisticsProvider } from '../usage/userActionStatisticsProvider.ts';

/** Uploads the logs that are due. Never rejects: a log that fails is uploaded next time. */
export async function handleLogSync(): Promise<void> {
  if (CoreSession.current.properties?.logArchiveEnabled) {
    for (const provider of [UsageStatisticsProvider, UserActionStatisticsProvider, PerformanceLogSyncProvider]) {
      provider.getInstance().setArchiveEnabled(true);
    }
  }
  await uploadDueLogs();
}

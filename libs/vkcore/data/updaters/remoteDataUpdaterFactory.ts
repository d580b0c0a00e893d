import { Constants } from '../../constants/index.ts';
import { AppSettingsProvider } from '../../definition/appSettingsProvider.ts';
import { userOwnsRow } from '../../definition/user/recordRights.ts';
import type { Row } from '../../model/row.ts';
import type { ChangeTree } from '../../util/changes.ts';
import type { RecordReader } from '../remote/writes/writtenRecord.ts';
import { RemoteDataUpdater } from './remoteDataUpdater.ts';
import { RemoteUpdateConflictResolver } from './remoteUpdateConflictResolver.ts';

/** Keeps the server's values if another user has changed them in the meantime. */
class ServerwinDataUpdater extends RemoteUpdateConflictResolver {
  override readonly id = 'ServerwinDataUpdater';

  override resolveChanges(): Promise<ChangeTree> {
    return this.compareWithServer();
  }
}

/** Overwrites other users' changes. */
class DefaultRemoteDataUpdater extends RemoteDataUpdater {
  readonly id = 'DefaultRemoteDataUpdater';

  async resolveChanges(): Promise<ChangeTree> {
    return this.getChangeObject();
  }

  /** Sends nothing. These writes are unconditional, so the server never rejects them with status 412. */
  async processUpdate(row: Row): Promise<Row> {
    return row;
  }
}

export const RemoteDataUpdaterFactory = {
  /** Creates the updater for a write, according to the company's conflict policy. */
  async getInstance(
    row: Row,
    changeObject: ChangeTree,
    provider: RecordReader,
    mayBeReceived = false,
  ): Promise<RemoteDataUpdater> {
    const settings = await AppSettingsProvider.getInstance().getOfflineSettings();
    switch (settings?.conflictPolicy) {
      case Constants.SERVER_WIN_POLICY:
        return new ServerwinDataUpdater(row, changeObject, provider);
      case Constants.CONFLICT_RESOLUTION_POLICY:
        return new RemoteUpdateConflictResolver(row, changeObject, provider);
      case Constants.CLIENT_WIN_IF_OWNER_POLICY:
        if (!userOwnsRow(row)) return new ServerwinDataUpdater(row, changeObject, provider);
    }
    // The last write wins. That's no longer this one if another user has written since its first attempt.
    return mayBeReceived
      ? new ServerwinDataUpdater(row, changeObject, provider)
      : new DefaultRemoteDataUpdater(row, changeObject);
  },
};

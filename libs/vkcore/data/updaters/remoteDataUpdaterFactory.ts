import { Constants } from '../../constants/index.ts';
import { AppSettingsProvider } from '../../definition/appSettingsProvider.ts';
import { userOwnsRow } from '../../definition/user/recordRights.ts';
import type { Row } from '../../model/row.ts';
import type { ChangeTree } from '../../util/changes.ts';
import type { RecordReader } from '../remote/writes/writtenRecord.ts';
import { RemoteDataUpdater } from './remoteDataUpdater.ts';
import { RemoteUpdateConflictResolver } from './remoteUpdateConflictResolver.ts';

/** Values that somebody else has changed meanwhile stay as the server has them. */
class ServerwinDataUpdater extends RemoteUpdateConflictResolver {
  override readonly id = 'ServerwinDataUpdater';

  override resolveChanges(): Promise<ChangeTree> {
    return this.compareWithServer();
  }
}

/** The last write stands, no matter who else has changed the record. */
class DefaultRemoteDataUpdater extends RemoteDataUpdater {
  readonly id = 'DefaultRemoteDataUpdater';

  async resolveChanges(): Promise<ChangeTree> {
    return this.getChangeObject();
  }

  /** Sends nothing: its writes carry no condition that could fail. */
  async processUpdate(row: Row): Promise<Row> {
    return row;
  }
}

export const RemoteDataUpdaterFactory = {
  /** The updater of the company's policy, for one write. */
  async getInstance(row: Row, changeObject: ChangeTree, provider: RecordReader): Promise<RemoteDataUpdater> {
    const settings = await AppSettingsProvider.getInstance().getOfflineSettings();
    switch (settings?.conflictPolicy) {
      case Constants.SERVER_WIN_POLICY:
        return new ServerwinDataUpdater(row, changeObject, provider);
      case Constants.CONFLICT_RESOLUTION_POLICY:
        return new RemoteUpdateConflictResolver(row, changeObject, provider);
      case Constants.CLIENT_WIN_IF_OWNER_POLICY:
        if (!userOwnsRow(row)) return new ServerwinDataUpdater(row, changeObject, provider);
    }
    return new DefaultRemoteDataUpdater(row, changeObject);
  },
};

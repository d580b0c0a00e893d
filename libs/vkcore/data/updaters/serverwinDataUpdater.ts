import type { ChangeTree } from '../../util/changes.ts';
import { RemoteUpdateConflictResolver } from './remoteUpdateConflictResolver.ts';

/** Values that somebody else has changed meanwhile stay as the server has them. */
export class ServerwinDataUpdater extends RemoteUpdateConflictResolver {
  override readonly id = 'ServerwinDataUpdater';

  override resolveChanges(): Promise<ChangeTree> {
    return this.compareWithServer();
  }
}

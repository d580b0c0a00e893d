import type { Row } from '../../model/row.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { RemoteDataUpdater } from './remoteDataUpdater.ts';

/** The last write stands, no matter who else has changed the record. */
export class DefaultRemoteDataUpdater extends RemoteDataUpdater {
  readonly id = 'DefaultRemoteDataUpdater';

  async resolveChanges(): Promise<ChangeTree> {
    return this.getChangeObject();
  }

  /** Sends nothing: its writes carry no condition that could fail. */
  async processUpdate(row: Row): Promise<Row> {
    return row;
  }
}

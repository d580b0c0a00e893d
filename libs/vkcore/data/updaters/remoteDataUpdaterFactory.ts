import type { RequestHandler } from '../../connection/requestHandler.ts';
import { Constants } from '../../constants/index.ts';
import { AppSettingsProvider } from '../../definition/appSettingsProvider.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { userOwnsRow } from '../../definition/user/recordRights.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Action } from '../../model/action.ts';
import { findWinner } from '../../model/assumptions.ts';
import { findJointNames } from '../../model/jointValues.ts';
import { Row } from '../../model/row.ts';
import type { UrlDefinition } from '../../model/urlDefinition.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { hasCode } from '../remote/writes/failures.ts';
import { completeRecord, type RecordReader, readWritten } from '../remote/writes/writtenRecord.ts';
import { combineCodeLists } from './codeLists.ts';
import { ConflictError } from './conflictError.ts';
import { ConflictSet } from './conflicts.ts';
import { withoutOutdatedChanges } from './outdatedChanges.ts';
import { hasReceived, processChangeObject } from './processChangeObject.ts';
import { type IfMatchHeader, RemoteDataUpdater } from './remoteDataUpdater.ts';

/** Whether the server has received the changes in an earlier attempt. */
export type Receipt = 'none' | 'possible' | 'certain';

/** Lets the user decide about values that another user has also changed. Writes with such values fail. */
class RemoteUpdateConflictResolver extends RemoteDataUpdater {
  readonly id: 'RemoteUpdateConflictResolver' | 'ServerwinDataUpdater' = 'RemoteUpdateConflictResolver';

  constructor(
    row: Row,
    changeObject: ChangeTree,
    private readonly provider: RecordReader,
    private readonly receipt: Receipt = 'none',
    /** Whether changes are in conflict that only rely on another user's. */
    private readonly checksAssumptions = false,
  ) {
    super(row, changeObject);
  }

  getRemoteDataProvider(): RecordReader {
    return this.provider;
  }

  override isConditional(): boolean {
    return true;
  }

  override etagHeader(): IfMatchHeader | undefined {
    return this.getIfMatchHeader();
  }

  async resolveChanges(): Promise<ChangeTree> {
    const changes = await this.compareWithServer();
    const conflicts = this.getConflicts();
    if (conflicts && conflicts.keys().length > 0)
      throw new ConflictError(conflicts, this.getShapedDef().typeDefinition, this.getRemoteRow());
    return changes;
  }

  async processUpdate(
    row: Row,
    action: Action,
    _payload: unknown,
    urlDefinition: UrlDefinition,
    requestHandler: RequestHandler,
    triesLeft = 3,
  ): Promise<Row> {
    const logger = VKCoreLogger.getLogger();
    if (triesLeft < 2) {
      logger.error('412 updateObject error - over max number of tries');
      throw new VKCoreError(VKCoreErrorCode.REMOTE_FETCH_FAILED, 'Remote Update Failed - over try limit');
    }
    try {
      const response = await requestHandler.invokeAction(action, urlDefinition, this.getIfMatchHeader());
      if (!response) return row;
      logger.info(`412 updateObject response: ${response.statusText}`);
      const record = await readWritten(response.data, row, this.getChangeObject(), this.provider);
      return new Row(row.getDefinition(), record);
    } catch (error) {
      if (!hasCode(error, VKCoreErrorCode.PRECONDITION_FAILED)) logger.error('412 updateObject error ', error);
      throw error;
    }
  }

  /** Reads the record again, stores the conflicts, and returns the changes without them. */
  protected compareWithServer(): Promise<ChangeTree> {
    return logged(`${this.id} resolveChanges error `, async () => {
      const row = this.getOriginalRow();
      const remoteRow = await this.provider.refetchObject(row);
      this.setRemoteRow(remoteRow);
      const allChanges = this.getChangeObject();
      const server = await completeRecord(remoteRow.currentValues, row, allChanges, await getRequestHandler());
      const { typeDefinition: type } = this.getShapedDef();
      const { changes: ownChanges, known } = await combineCodeLists(
        row,
        allChanges,
        row.getKnownStates(allChanges),
        server,
      );
      const conflicts = new ConflictSet('2', '3', ownChanges);
      const versions = { known, server };
      const isReceived =
        this.receipt === 'certain' || (this.receipt === 'possible' && hasReceived(ownChanges, versions, type));
      const changes = processChangeObject(
        ownChanges,
        { ...versions, isReceived, findJointNames: findJointNames.current, findWinner: findWinner.current },
        type,
        conflicts,
      );
      this.setConflicts(conflicts);
      return this.checksAssumptions ? withoutOutdatedChanges(changes, versions, type, conflicts) : changes;
    });
  }
}

/**
 * Keeps the server's values if another user has changed them in the meantime. Has no receipt: an earlier attempt may
 * have left out values in conflict, so the arrival of the others says nothing about these.
 */
export class ServerwinDataUpdater extends RemoteUpdateConflictResolver {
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

  /** Never needed: only conditional writes can be rejected with status 412 and sent again. */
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
    receipt: Receipt = 'none',
  ): Promise<RemoteDataUpdater> {
    const settings = await AppSettingsProvider.getInstance().getOfflineSettings();
    switch (settings?.conflictPolicy) {
      case Constants.SERVER_WIN_POLICY:
        return new ServerwinDataUpdater(row, changeObject, provider);
      case Constants.CONFLICT_RESOLUTION_POLICY:
        return new RemoteUpdateConflictResolver(row, changeObject, provider, receipt, true);
      case Constants.CLIENT_WIN_IF_OWNER_POLICY:
        if (!userOwnsRow(row)) return new ServerwinDataUpdater(row, changeObject, provider);
    }
    // The last write wins. But if the server may already have this write from an earlier attempt, another user's value
    // may be older or newer than the user's. So the user decides.
    return receipt === 'none'
      ? new DefaultRemoteDataUpdater(row, changeObject)
      : new RemoteUpdateConflictResolver(row, changeObject, provider, receipt);
  },
};

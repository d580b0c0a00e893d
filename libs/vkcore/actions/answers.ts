import { isInDemoMode, isRemoteFetchEnabled } from '../definition/demoMode.ts';
import { isOfflineReadEnabled } from '../definition/offlineSwitches.ts';
import { getRealTypeOfResource } from '../definition/resourceNames.ts';
import { isOffline, isOnline } from '../device/deviceInfoProvider.ts';
import { toError } from '../errors/toError.ts';
import { orElse } from '../log/attempts.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../model/collectionOfRows.ts';
import type { Row } from '../model/row.ts';
import type { PlainAction } from '../state/actionTypes.ts';
import type { FetchStage } from '../state/change.ts';
import type { State } from '../state/rootReducer.ts';
import type { FunctionAction } from '../state/store.ts';

/** Creates the actions that report the progress of a read to the state. */
export interface Phase<Data> {
  loading(isLoading?: boolean): PlainAction;
  success(data: Data): PlainAction;
  failure(error: string): PlainAction;
}

/** Actions of a read that the device answers first, and then the server. */
export interface Phases<Data> {
  readonly local: Phase<Data>;
  readonly remote: Phase<Data>;
  /**
   * Whether screens are still waiting for the server. Required if a newer request replaces older ones. The state then
   * ignores the older requests' answers, so only the newest request can end the loading.
   */
  isAwaitingServer?(state: State): boolean;
}

const withStage = (stage: FetchStage, action: PlainAction): PlainAction => Object.assign(action, { stage });

type Read<Data> = () => Promise<Data>;

/**
 * Prepares a request to the server. Undefined if the server can't know the answer, for example about a record that it
 * doesn't have yet.
 */
export type PrepareRemote<Data> = () => Promise<Read<Data> | undefined>;

export interface ReadInTurn<Data> {
  readonly phases: Phases<NoInfer<Data>>;
  readonly readLocal: Read<Data>;
  readonly prepareRemote: PrepareRemote<Data>;
  /** Asks only this source. */
  readonly only?: 'local' | 'remote' | undefined;
  /**
   * True for a further page. The current rows stay, so loading is reported only when the device or the server is
   * actually asked.
   */
  readonly isNextPage?: boolean | undefined;
}

/** Shows the result of a read, or its error. */
export const showAnswer =
  <Data>({ success, failure }: Phase<NoInfer<Data>>, read: Read<Data>): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    let data: Data;
    try {
      data = await read();
    } catch (error) {
      dispatch(withStage('failed', failure(toError(error).message)));
      return;
    }
    dispatch(withStage('final', success(data)));
  };

/** Shows the loading state and then the result of a read with a single answer. Never rejects. */
export const readOnce =
  <Data>(
    phase: Phase<NoInfer<Data>>,
    read: Read<Data>,
    stage: 'asked' | 'device' = 'asked',
  ): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    dispatch(withStage(stage, phase.loading()));
    await dispatch(showAnswer(phase, read));
  };

/** Ends the loading that an older request began, when this one doesn't ask the server. */
export const endServerLoading =
  ({ remote, isAwaitingServer }: Phases<never>): FunctionAction<void> =>
  (dispatch, getState) => {
    if (isAwaitingServer?.(getState())) dispatch(remote.loading(false));
  };

/**
 * Shows the server's answer. If no server can be asked, the current data stays, or the device's error is shown.
 * Resolves afterwards, and never rejects.
 */
export const readRemote =
  <Data>(
    phases: Phases<NoInfer<Data>>,
    prepare: PrepareRemote<Data>,
    stage: 'asked' | 'device' = 'asked',
    deviceFailure?: Error,
  ): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    let read: Read<Data> | undefined;
    try {
      const canAskServer = isOnline() && (await isRemoteFetchEnabled());
      read = canAskServer ? await prepare() : undefined;
    } catch (error) {
      dispatch(withStage('failed', phases.remote.failure(toError(error).message)));
      return;
    }
    if (read) await dispatch(readOnce(phases.remote, read, stage));
    else if (stage === 'device') dispatch(withStage('final', phases.remote.loading(false)));
    else {
      if (deviceFailure) dispatch(withStage('failed', phases.local.failure(deviceFailure.message)));
      dispatch(endServerLoading(phases));
    }
  };

/** Whether the server's answer would contain a record of this type, if the record matched the request. */
export function isComplete({ hasMore, completeTypes }: CollectionOfRows, row: Row): boolean {
  const type = row._getResourceName();
  return !hasMore && (completeTypes?.some((name) => name === type || name === getRealTypeOfResource(type)) ?? true);
}

/**
 * Looks up the records that only the device has listed, and removes those from it that other users have deleted.
 * Otherwise, other stored lists would still show them offline.
 */
function forgetMissing(stored: unknown, found: unknown): void {
  if (!(stored instanceof CollectionOfRows && found instanceof CollectionOfRows)) return;
  const foundKeys = new Set(found.rows.map((row) => row.getUniqueKey()));
  // Missing records may be on the server's next pages, unless the same request has returned them before.
  const missing = stored.rows.filter(
    (row) => !foundKeys.has(row.getUniqueKey()) && (stored.isCachedAnswer || isComplete(found, row)),
  );
  if (missing.length === 0) return;
  // The login screen reads notifications, and mustn't load the device's database for them.
  void orElse('Failed to look for deleted records: ', undefined, async () => {
    const { forgetDeleted } = await import('../data/manager/forgetDeleted.ts');
    await forgetDeleted(missing);
  });
}

/**
 * Reads a list or a record: first from the device, if it stores records, then from the server. Resolves when the device
 * has answered, and never rejects. Only the state shows when the server has answered.
 */
export const readDeviceThenServer =
  <Data>({ phases, readLocal, prepareRemote, only, isNextPage }: ReadInTurn<Data>): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    if (!isNextPage) dispatch(withStage('asked', phases.local.loading()));
    let stage: 'asked' | 'device' = 'asked';
    let deviceFailure: Error | undefined;
    let stored: Data | undefined;
    if (only !== 'remote' && (await isOfflineReadEnabled())) {
      if (isNextPage) dispatch(withStage('asked', phases.local.loading()));
      if (only === 'local') {
        await dispatch(showAnswer(phases.local, readLocal));
        dispatch(endServerLoading(phases));
        return;
      }
      // Get the logger now, because the runtime may end during the read.
      const logger = VKCoreLogger.getLogger();
      try {
        stored = await readLocal();
        const willServerAnswer = isOnline() && !isInDemoMode();
        dispatch(withStage(willServerAnswer ? 'device' : 'final', phases.local.success(stored)));
        stage = 'device';
      } catch (error) {
        // For example because another tab is using the database.
        logger.error('Failed to read from the device, asking the server instead: ', error);
        deviceFailure = toError(error);
      }
    } else if (isOffline()) {
      // Report a failure, or the screen would load forever.
      dispatch(
        withStage('failed', phases.remote.failure('Only the server has these records, and there is no connection')),
      );
      return;
    }
    const prepare = async () => {
      const read = await prepareRemote();
      return (
        read &&
        (async () => {
          const found = await read();
          forgetMissing(stored, found);
          return found;
        })
      );
    };
    void dispatch(readRemote(phases, prepare, stage, deviceFailure));
  };

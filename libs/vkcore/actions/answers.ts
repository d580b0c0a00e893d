import { isInDemoMode, isRemoteFetchEnabled } from '../definition/demoMode.ts';
import { isOfflineReadEnabled } from '../definition/offlineSwitches.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { toError } from '../errors/toError.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { PlainAction } from '../state/actionTypes.ts';
import type { FetchStage } from '../state/change.ts';
import type { State } from '../state/rootReducer.ts';
import type { FunctionAction } from '../state/store.ts';

/** The actions by which screens follow one read. */
export interface Phase<Data> {
  loading(isLoading?: boolean): PlainAction;
  success(data: Data): PlainAction;
  failure(error: string): PlainAction;
}

/** The actions of a read that the device answers first, and the server after it. */
export interface Phases<Data> {
  readonly local: Phase<Data>;
  readonly remote: Phase<Data>;
  /**
   * Whether screens still wait for the server. To be told where requests are numbered: what the server answers to an older
   * one is dropped, so the wait has to end with the newest one.
   */
  isAwaitingServer?(state: State): boolean;
}

const at = (stage: FetchStage, action: PlainAction): PlainAction => Object.assign(action, { stage });

type Read<Data> = () => Promise<Data>;

/** Works out what to ask the server. Undefined when it cannot know the answer, such as for a record that it never got. */
export type PrepareRemote<Data> = () => Promise<Read<Data> | undefined>;

export interface ReadInTurn<Data> {
  readonly phases: Phases<NoInfer<Data>>;
  readonly readLocal: Read<Data>;
  readonly prepareRemote: PrepareRemote<Data>;
  /** Who alone is wanted to answer. */
  readonly only?: 'local' | 'remote' | undefined;
  /** The rows shown so far stay, so nothing counts as loading before somebody is asked. */
  readonly isNextPage?: boolean | undefined;
}

/** Shows what a read returns, or why it failed. */
export const showAnswer =
  <Data>({ success, failure }: Phase<NoInfer<Data>>, read: Read<Data>): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    let data: Data;
    try {
      data = await read();
    } catch (error) {
      dispatch(at('failed', failure(toError(error).message)));
      return;
    }
    dispatch(at('final', success(data)));
  };

/** A read with one answer. Never rejects. */
export const readOnce =
  <Data>(
    phase: Phase<NoInfer<Data>>,
    read: Read<Data>,
    stage: 'asked' | 'device' = 'asked',
  ): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    dispatch(at(stage, phase.loading()));
    await dispatch(showAnswer(phase, read));
  };

/** Ends the wait for the server where nobody asks it, though an older request did. */
export const endWait =
  ({ remote, isAwaitingServer }: Phases<never>): FunctionAction<void> =>
  (dispatch, getState) => {
    if (isAwaitingServer?.(getState())) dispatch(remote.loading(false));
  };

/**
 * Shows the server's answer, unless there is no server to ask: then what is shown stays, or the reason why the device could
 * not answer is shown. Resolves when that is done, and never rejects.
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
      const mayAsk = DeviceInfoProvider.getInstance().isOnline() && (await isRemoteFetchEnabled());
      read = mayAsk ? await prepare() : undefined;
    } catch (error) {
      dispatch(at('failed', phases.remote.failure(toError(error).message)));
      return;
    }
    if (read) await dispatch(readOnce(phases.remote, read, stage));
    else if (stage === 'device') dispatch(at('final', phases.remote.loading(false)));
    else {
      if (deviceFailure) dispatch(at('failed', phases.local.failure(deviceFailure.message)));
      dispatch(endWait(phases));
    }
  };

/**
 * The road of every list and record: the device's answer at once, where it keeps records, then the server's. Resolves
 * when the device has answered, and never rejects. Only the state tells when the server has.
 */
export const readInTurn =
  <Data>({ phases, readLocal, prepareRemote, only, isNextPage }: ReadInTurn<Data>): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    if (!isNextPage) dispatch(at('asked', phases.local.loading()));
    let stage: 'asked' | 'device' = 'asked';
    let failure: Error | undefined;
    if (only !== 'remote' && (await isOfflineReadEnabled())) {
      if (isNextPage) dispatch(at('asked', phases.local.loading()));
      if (only === 'local') {
        await dispatch(showAnswer(phases.local, readLocal));
        dispatch(endWait(phases));
        return;
      }
      // The app may end meanwhile.
      const logger = VKCoreLogger.getLogger();
      try {
        const data = await readLocal();
        const willServerAnswer = DeviceInfoProvider.getInstance().isOnline() && !isInDemoMode();
        dispatch(at(willServerAnswer ? 'device' : 'final', phases.local.success(data)));
        stage = 'device';
      } catch (error) {
        // Such as while another tab has the database.
        logger.error('The device could not answer, so the server is asked: ', error);
        failure = toError(error);
      }
    } else if (DeviceInfoProvider.getInstance().isOffline()) {
      // Nobody would ever end the loading.
      dispatch(at('failed', phases.remote.failure('Only the server has these records, and there is no connection')));
      return;
    }
    void dispatch(readRemote(phases, prepareRemote, stage, failure));
  };

import { services, util } from 'vkcore';

/** What the store knows of a fetch. */
export interface FetchEntry<Data> {
  readonly isLoading?: boolean;
  readonly isRemoteLoading?: boolean;
  readonly data?: Data | undefined;
  readonly error?: string | undefined;
}

/**
 * - waiting: nobody has answered; data and error are those of an earlier request.
 * - provisional: the device has answered, and the server is still to.
 */
export type FetchStage = 'waiting' | 'provisional' | 'final' | 'failed';

export const isOnline = (): boolean => services.DeviceInfoProvider.getInstance().isOnline();

/**
 * Follows one request through the store. For a moment after the device's answer, the store looks as if that were the
 * last. Whoever believed it would tell the user that there is nothing, just before the server's records come.
 */
export class FetchProgress {
  #hasServerBegun = false;

  /** To be told of each change of the entry. */
  stageOf({ isLoading = true, isRemoteLoading, error }: FetchEntry<unknown> = {}): FetchStage {
    if (isRemoteLoading) this.#hasServerBegun = true;
    if (isLoading || (isRemoteLoading && error)) return 'waiting';
    if (error) return 'failed';
    const isServerToBegin = !this.#hasServerBegun && isOnline() && !util.Utility.isInDemoMode();
    return isRemoteLoading || isServerToBegin ? 'provisional' : 'final';
  }
}

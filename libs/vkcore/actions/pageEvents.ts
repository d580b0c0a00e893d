/*
 * Runs the scripts for an event of a page and tells the store how the run goes. The loading,
 * success and error actions come from one shared phase builder, so they carry the same key,
 * request and event name. The thunk at the end reports loading first, waits for the scripts, and
 * then reports success or failure.
 */
import { runScripts } from '../data/scripts.ts';
import { toError } from '../errors/toError.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { Row } from '../model/row.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import type { FunctionAction } from '../state/store.ts';
import { phaseAt } from './phases.ts';

export interface PageEventRequest {
  /** The record's type, optionally with a child collection: "accounts.Address". */
  readonly objectName?: string | undefined;
  readonly row: Row;
  /** Index of the child item that the page shows. */
  readonly childIndex?: number | undefined;
  readonly childName?: string | null | undefined;
}

/**
 * `phaseAt` appends the step to the prefix, so a finished run has the type ON_PAGE_EVENT_SUCCESS.
 */
const phaseOf = (key: string, request: PageEventRequest, eventName: string) =>
  phaseAt('ON_PAGE_EVENT', { key, request, eventName });

export const onPageEventLoading = (key: string, isLoading: boolean, request: PageEventRequest, eventName: string) =>
  phaseOf(key, request, eventName).loading(isLoading);

/**
 * The phase already sets `isLoading` to false, so this action also ends the loading state.
 */
export const onPageEventSuccess = (key: string, request: PageEventRequest, eventName: string, data: boolean) => ({
  ...phaseOf(key, request, eventName).success(data),
  success: true,
});

export const onPageEventError = (key: string, request: PageEventRequest, eventName: string, error: string) => ({
  ...phaseOf(key, request, eventName).failure(error),
  success: false,
});

export const onPageEventReset = () => ({ type: ActionTypes.ON_PAGE_EVENT_RESET }) as const;

/** Runs the company's scripts for an event of a page. Resolves when they have ended, and never rejects. */
export const onPageEvent =
  (key: string, eventName: string, request: PageEventRequest): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const { objectName, row, childIndex = -1, childName } = request;
    // The part after the dot wins over `childName`: "accounts.Address" gives the resource
    // "accounts" and the name "Address", while "accounts" alone takes its name from `childName`.
    // Without an object name, the resource is empty.
    const [resource = '', name = childName] = objectName?.split('.') ?? [];
    // An index alone doesn't make a child: both the resource and the name must be non-empty. If
    // the request has a name but no index, the scripts get the index -1.
    const child = resource && name ? { name, index: childIndex } : undefined;
    dispatch(onPageEventLoading(key, true, request, eventName));
    try {
      // The scripts' result isn't used here. The success action carries just `true`.
      await runScripts.current({ key, event: eventName, row, resource, child, request });
      dispatch(onPageEventSuccess(key, request, eventName, true));
    } catch (error) {
      VKCoreLogger.getLogger().error(`Error while running scripts for event ${eventName}`, error);
      dispatch(onPageEventError(key, request, eventName, toError(error).message));
    }
  };

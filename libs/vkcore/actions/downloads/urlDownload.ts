/*
 * Runs a download for a URL and reports its course to the state under the caller's key. The thunk
 * wraps the provider call in a function and hands it to `readOnce` with the phase of that key; the
 * promise it gets back goes to the caller. The exported action creators build on the same phase,
 * so their actions concern the same entry.
 */
import { Constants } from '../../constants/index.ts';
import type { DownloadedFile } from '../../state/slices/singleFetches.ts';
import type { FunctionAction } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { readOnce } from '../answers.ts';
import { phaseAt } from '../phases.ts';
import { logObjectUsage } from '../usage.ts';
import { UrlDownloadProvider } from './urlDownloadProvider.ts';

const phaseOf = (key: string) => phaseAt('FETCH_URL_DOWNLOAD', { key });

export const urlDownloadLoading = (key: string, isLoading: boolean) => phaseOf(key).loading(isLoading);
/**
 * `isLoading` comes after the spread, so the caller's value replaces one that the phase sets.
 */
export const urlDownloadSuccess = (key: string, isLoading: boolean, data: DownloadedFile) => ({
  ...phaseOf(key).success(data),
  isLoading,
});
export const urlDownloadError = (key: string, isLoading: boolean, error: string) => ({
  ...phaseOf(key).failure(error),
  isLoading,
});

export interface UrlDownloadRequest {
  /** Type of the record that contains the URL. */
  readonly objectName?: string | undefined;
  readonly urlDownloadQuery: { readonly url: string };
}

/** Downloads a document. Resolves when it's shown or has failed, and never rejects. */
export const urlDownload =
  (key: string, { objectName, urlDownloadQuery }: UrlDownloadRequest): FunctionAction<Promise<void>> =>
  (dispatch) => {
    // The provider is also awaited inside `read`, so a failure to get it reaches `readOnce` like a
    // failed download.
    const read = async () => (await UrlDownloadProvider.getInstance()).fetchUrl(urlDownloadQuery.url);
    const answer = dispatch(readOnce(phaseOf(key), read));
    // Logged without waiting for the file, so a download that fails later still counts as usage.
    if (objectName) dispatch(logObjectUsage(objectName, Constants.DETAIL_VIEW, UsageAction.DOWNLOAD));
    return answer;
  };

import type { Row } from '../../model/row.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readRemote } from '../answers.ts';
import { getInsights } from '../lazyServices.ts';
import { phaseAt } from '../phases.ts';

const phaseOf = (key: string) => phaseAt('FETCH_DUPLICATES_REMOTE', { key });

export const fetchDuplicatesRemoteLoading = (key: string, isLoading: boolean) => phaseOf(key).loading(isLoading);
export const fetchDuplicatesRemoteSuccess = (key: string, isLoading: boolean, data: unknown) => ({
  ...phaseOf(key).success(data),
  isLoading,
});
export const fetchDuplicatesRemoteError = (key: string, isLoading: boolean, error: string) => ({
  ...phaseOf(key).failure(error),
  isLoading,
});

/**
 * Shows the server's records that could be duplicates of a new one. Resolves when they are shown, or immediately when
 * offline, and never rejects.
 */
export const fetchDuplicates = (
  key: string,
  { objectName }: { readonly objectName: string },
  row: Row,
): FunctionAction<Promise<void>> => {
  const phase = phaseOf(key);
  return readRemote(
    { local: phase, remote: phase },
    async () => async () => (await getInsights()).findDuplicates(objectName, row),
  );
};

import type { state } from 'vkcore';
import type { MissingPanel } from '../../kestrix-composites/kx-vkm/list-state/index.ts';
import { isEmptyConclusive } from '../../shell/verdictOf.ts';

export interface Situation {
  readonly status: state.Verdict;
  readonly showRecents?: boolean;
  readonly isSearch?: boolean;
  /** True if the offline search covers everything on the phone. */
  readonly findsAllStored?: boolean;
  /** True if the user has chosen to see only the records on this phone, although the server may be reachable. */
  readonly showsStored?: boolean;
  readonly hasOtherSearches?: boolean;
}

/**
 * Explains why a list has no cards, and what the user can do about it. Undefined while it's loading, and if it has
 * cards.
 */
export function explainMissing(situation: Situation): MissingPanel | undefined {
  const { status, showRecents, isSearch, findsAllStored, showsStored, hasOtherSearches } = situation;
  const isConclusive = isEmptyConclusive(showsStored);
  if (status === 'failed') {
    return { type: 'error', title: 'list.FAILED_TITLE', message: 'list.FAILED_MESSAGE', canRetry: true };
  }
  if (status === 'waiting' || status === 'shown') return undefined;
  if (!isSearch && (status === 'unknown' || (showsStored && !isConclusive)))
    return { type: 'erroroffline', title: 'list.OFFLINE_TITLE', message: 'list.OFFLINE_MESSAGE' };
  if (showRecents) {
    const title = 'errorMessages.NO_RECENT_RESULT_MESSAGE_PRIMARY';
    return { type: 'norecentresults', title, message: 'list.NO_RECENTS_MESSAGE' };
  }
  if (isSearch) {
    const offlineMessage = findsAllStored || showsStored ? 'list.NOT_STORED_MESSAGE' : 'list.NOT_FOUND_OFFLINE_MESSAGE';
    const onlineMessage = hasOtherSearches
      ? 'list.NOT_FOUND_IN_SAVED_SEARCH_MESSAGE'
      : 'errorMessages.NO_SEARCH_RESULT_MESSAGE';
    const message = isConclusive ? onlineMessage : offlineMessage;
    return { type: 'nosearchresults', title: 'errorMessages.NO_RESULT_TITLE', message };
  }
  const message = hasOtherSearches ? 'list.EMPTY_SAVED_SEARCH_MESSAGE' : 'list.EMPTY_MESSAGE';
  return { type: 'noresults', title: 'list.EMPTY_TITLE', message };
}

import type { state } from 'vkcore';
import type { CardPage } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import type { CardTrouble, CardWait } from './cardEntry.ts';

/** What the store knows of a card's request. */
export interface Answer extends Omit<state.SliceEntry<unknown>, 'data'> {
  readonly page?: CardPage | undefined;
}

/**
 * Whether an answer can be shown. A device that never saw the records finds none just as well, and "no tasks are due" would
 * then be a lie: an empty answer counts only when it is the server's, or when the server's last one was empty too.
 */
export function judgeAnswer(
  { page, stage = 'asked', isFromServer, isRemoteLoading }: Answer,
  isOnline: boolean,
  isKnownEmpty: boolean,
): 'show' | CardWait | CardTrouble {
  if (page?.rows?.length || isFromServer || (page?.querySuccessful && isKnownEmpty)) return 'show';
  // A device that keeps no records is not asked at all.
  if (stage === 'device' || (stage === 'asked' && isRemoteLoading)) return 'server';
  if (stage === 'asked') return 'device';
  return stage === 'failed' && isOnline ? 'failed' : 'notKept';
}

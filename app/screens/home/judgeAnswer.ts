import { state } from 'vkcore';
import type { CardPage } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import type { CardProblem, CardWait } from './cardEntry.ts';

/** What the store knows of a card's request. */
export interface Answer extends Omit<state.SliceEntry<unknown>, 'data'> {
  readonly page?: CardPage | undefined;
}

/**
 * Whether an answer can be shown: "no tasks are due" must be no lie. `isKnownEmpty`: the server's last answer was empty too,
 * which counts as long as the device still has one.
 */
export function judgeAnswer(
  { page, stage, isFromServer, isRemoteLoading }: Answer,
  canTell: boolean,
  isKnownEmpty: boolean,
): 'show' | CardWait | CardProblem {
  const isKeptAnswer = page?.isKeptAnswer || (page?.querySuccessful && isKnownEmpty);
  switch (state.judge({ stage, isFromServer, data: { rows: page?.rows ?? [], isKeptAnswer } }, canTell)) {
    case 'waiting':
      // A device that keeps no records is not asked at all.
      return stage === 'device' || isRemoteLoading ? 'server' : 'device';
    case 'failed':
      return 'failed';
    case 'unknown':
      return 'notKept';
    default:
      return 'show';
  }
}

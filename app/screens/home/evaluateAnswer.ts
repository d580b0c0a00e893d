import { state } from 'vkcore';
import type { CardPage } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import type { CardProblem, CardWait } from './cardEntry.ts';

/** State of a card's request in the store. */
export interface Answer extends Omit<state.SliceEntry<unknown>, 'data'> {
  readonly page?: CardPage | undefined;
}

/** Summary of the server's last answer for a card. */
export interface LastAnswer {
  /** True if the answer was empty. Only counts while the device still stores that answer. */
  readonly isKnownEmpty: boolean;
  /** True if it contained all records, so that the device can count them. */
  readonly isCountable: boolean;
}

/**
 * Returns "show" if the answer is reliable, and otherwise what the card is waiting for, or why it has no content. Texts
 * such as "no tasks are due" and "1 lead" must be true.
 */
export function evaluateAnswer(
  { page, stage, isFromServer, isRemoteLoading }: Answer,
  isEmptyConclusive: boolean,
  { isKnownEmpty, isCountable }: LastAnswer,
): 'show' | CardWait | CardProblem {
  const isCachedAnswer = page?.isCachedAnswer || (page?.querySuccessful && isKnownEmpty);
  const isReliable = isCachedAnswer || isFromServer || isCountable;
  // Without a reliable answer, the device may have only some of the records, such as those that the user has opened.
  if (stage === 'device' && page?.rows?.length && !isReliable) return 'server';
  switch (
    state.getVerdict({ stage, isFromServer, data: { rows: page?.rows ?? [], isCachedAnswer } }, isEmptyConclusive)
  ) {
    case 'waiting':
      // A device that stores no records isn't read at all. Only `isRemoteLoading` shows that the server is being asked.
      return stage === 'device' || isRemoteLoading ? 'server' : 'device';
    case 'failed':
      return 'failed';
    case 'unknown':
      return 'notKept';
    default:
      return 'show';
  }
}

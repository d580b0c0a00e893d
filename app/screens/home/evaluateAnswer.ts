import { state } from 'vkcore';
import type { CardPage } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import type { CardProblem, CardWait } from './cardEntry.ts';

/** State of a card's request in the store. */
export interface Answer extends Omit<state.SliceEntry<unknown>, 'data'> {
  readonly page?: CardPage | undefined;
}

/**
 * Returns "show" if the answer is reliable, and otherwise what the card is waiting for, or why it has no content. A
 * text such as "no tasks are due" must be true. `isKnownEmpty` means that the server's last answer was empty too, which
 * counts as long as the device still has that answer.
 */
export function evaluateAnswer(
  { page, stage, isFromServer, isRemoteLoading }: Answer,
  isEmptyConclusive: boolean,
  isKnownEmpty: boolean,
): 'show' | CardWait | CardProblem {
  const isCachedAnswer = page?.isCachedAnswer || (page?.querySuccessful && isKnownEmpty);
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

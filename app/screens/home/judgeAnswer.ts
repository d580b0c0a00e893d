import type { CardPage } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import type { CardTrouble, CardWait } from './cardEntry.ts';

/** Who answers a request just now. */
export interface Sources {
  readonly device: boolean;
  readonly server: boolean;
}

/** What the store knows of a card's request. */
export interface Answer {
  readonly page?: CardPage | undefined;
  readonly isLoading?: boolean | undefined;
  readonly isRemoteLoading?: boolean | undefined;
  readonly error?: string | undefined;
}

/**
 * Whether an answer can be shown. A device that never saw the records finds none just as well, and "no tasks are due" would
 * then be a lie: an empty answer counts only when the server's last one was empty too.
 */
export function judgeAnswer(
  { page, isLoading, isRemoteLoading, error }: Answer,
  sources: Sources,
  isKnownEmpty: boolean,
): 'show' | CardWait | CardTrouble {
  if (page?.rows?.length || (page?.querySuccessful && isKnownEmpty)) return 'show';
  if (isLoading && sources.device) return 'device';
  if (!sources.server) return 'notKept';
  return error && !isLoading && !isRemoteLoading ? 'failed' : 'server';
}

import { log, offline, Runtime } from 'vkcore';
import { isOfThisRun } from './unsavedScreens.ts';

/** Offers to restore drafts from earlier runs of the app, the oldest first. */
class EarlierDrafts {
  #remainingDrafts: Promise<readonly offline.Draft[]> | undefined;
  #isAsking = false;

  async offer(until: AbortSignal): Promise<void> {
    this.#remainingDrafts ??= offline.readDrafts().then((drafts) => drafts.filter((draft) => !isOfThisRun(draft)));
    const [draft, ...others] = await this.#remainingDrafts;
    if (!draft || until.aborted || this.#isAsking) return;
    this.#isAsking = true;
    until.addEventListener('abort', () => {
      this.#isAsking = false;
    });
    const { askAboutDraft } = await import('./draftQuestion.ts');
    const removeFirst = () => {
      this.#remainingDrafts = Promise.resolve(others);
    };
    if (await askAboutDraft(draft, until, removeFirst)) return;
    removeFirst();
    this.#isAsking = false;
    await this.offer(until);
  }
}

/** Asks the user about a draft while a screen is shown. Never rejects. */
export async function offerDraft(until: AbortSignal): Promise<void> {
  const { ended } = Runtime.current;
  try {
    await Runtime.current.getOfUser(EarlierDrafts).offer(until);
  } catch (error) {
    if (!ended.aborted) log.VKCoreLogger.getLogger().error('Failed to offer a draft: ', error);
  }
}

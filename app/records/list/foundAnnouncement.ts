import { watch } from 'kxs/kxobservable';
import { say } from '../../i18n/list.ts';
import { announceAgain } from '../../shell/accessibility.ts';
import type { RecordList } from './recordList.ts';

/** Milliseconds without typing after which the results are announced. */
const typingPause = 1000;

function describe(total: number, hasMore: boolean): string {
  if (total === 0) return say('errorMessages.NO_RESULT_TITLE');
  if (total === 1 && !hasMore) return say('list.ONE_FOUND');
  return say('list.FOUND', hasMore ? `${total}+` : total);
}

/** Announces how many records a search has found, since screen readers don't notice that the cards have changed. */
export class FoundAnnouncement {
  #stop = () => {};

  /** Call this after each change of the search text. `lists` are shown together. */
  start(lists: readonly RecordList[]): void {
    this.end();
    const timer = setTimeout(() => {
      let lastText = '';
      this.#stop = watch(() => {
        if (lists.some(({ status }) => status.value === 'waiting')) return;
        const hasFailed = lists.some(({ status }) => status.value === 'failed');
        const counts = lists.map(({ foundCount }) => foundCount.value);
        const total = counts.reduce((sum, { count }) => sum + count, 0);
        const hasMore = counts.some((each) => each.hasMore);
        const text = hasFailed && total === 0 ? say('list.FAILED_TITLE') : describe(total, hasMore);
        if (text !== lastText) announceAgain(text);
        lastText = text;
      });
    }, typingPause);
    this.#stop = () => clearTimeout(timer);
  }

  end(): void {
    this.#stop();
  }
}

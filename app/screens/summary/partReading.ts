import { batch, observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { type state, util } from 'vkcore';
import type { StripLack } from '../../kestrix-composites/kx-vkm/card-strip/index.ts';
import { verdictOf } from '../../shell/verdictOf.ts';

/** What a page shows of a list before its records are there. */
export interface ReadingState {
  /** Nobody has said yet whether there is anything. */
  readonly isAwaited: ReadonlyObservable<boolean>;
  readonly lack: ReadonlyObservable<StripLack>;
}

/** How far the page knows what one of its lists holds. */
export class PartReading implements ReadingState {
  readonly isAwaited = observable(true);
  readonly lack = observable<StripLack>('');

  /** `recordKey`: of the record that the list belongs to. A server knows nothing of one that only the device has. */
  take(findings: state.Findings, recordKey?: unknown): void {
    const verdict = verdictOf(findings, util.Utility.isLocalPrimaryKey(recordKey));
    // What is known stays while it is read again.
    if (verdict === 'waiting' && this.lack.peek() === '') return;
    batch(() => {
      this.lack.value = verdict === 'shown' || verdict === 'empty' ? '' : verdict;
      this.isAwaited.value = false;
    });
  }

  /** Whether asking again may tell more. */
  get isToRepeat(): boolean {
    const lack = this.lack.peek();
    return lack === 'failed' || lack === 'unknown';
  }
}

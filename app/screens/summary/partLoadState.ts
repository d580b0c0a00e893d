import { batch, observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { type state, util } from 'vkcore';
import type { StripLack } from '../../kestrix-composites/kx-vkm/card-strip/index.ts';
import { verdictOf } from '../../shell/verdictOf.ts';

/** State of a list until its records are shown. */
export interface LoadState {
  /** True until it is known whether there are any records. */
  readonly isAwaited: ReadonlyObservable<boolean>;
  readonly missingReason: ReadonlyObservable<StripLack>;
}

/** Tracks whether the page knows the contents of one of its lists. */
export class PartLoadState implements LoadState {
  readonly isAwaited = observable(true);
  readonly missingReason = observable<StripLack>('');

  /**
   * `recordKey` is the key of the record that the list belongs to. If that record exists only on the device, the server
   * can't have more records for the list.
   */
  update(findings: state.Findings, recordKey?: unknown): void {
    const verdict = verdictOf(findings, util.Utility.isLocalPrimaryKey(recordKey));
    // Keeps what is known while the list is loaded again.
    if (verdict === 'waiting' && this.missingReason.peek() === '') return;
    batch(() => {
      this.missingReason.value = verdict === 'shown' || verdict === 'empty' ? '' : verdict;
      this.isAwaited.value = false;
    });
  }

  get hasFailed(): boolean {
    return this.missingReason.peek() === 'failed';
  }

  /** True if loading the list again may help. */
  get shouldReload(): boolean {
    return this.hasFailed || this.missingReason.peek() === 'unknown';
  }
}

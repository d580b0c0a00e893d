import { batch, observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { type state, util } from 'vkcore';
import type { StripLack } from '../../kestrix-composites/kx-vkm/card-strip/index.ts';

/** What the store knows of a read. `isKeptAnswer`: the device has what the server once answered to the same question. */
export interface ReadEntry {
  readonly stage?: state.FetchStage | undefined;
  readonly isFromServer?: boolean | undefined;
  readonly data?: { readonly rows: readonly unknown[]; readonly isKeptAnswer?: boolean } | undefined;
}

/**
 * Why a read can't say what there is. A device that never saw the records finds none just as well, so without a server
 * that is no answer. `isOfDevice`: nobody but the device can have any.
 */
export function findLack({ data, stage, isFromServer }: ReadEntry, isOnline: boolean, isOfDevice: boolean): StripLack {
  if (data?.rows.length || data?.isKeptAnswer || isFromServer) return '';
  if (stage === 'failed') return isOnline ? 'failed' : 'offline';
  if (stage === 'final') return isOnline || isOfDevice ? '' : 'offline';
  return 'loading';
}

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
  take(entry: ReadEntry, recordKey?: unknown): void {
    const isOfDevice = util.Utility.isLocalPrimaryKey(recordKey) || util.Utility.isInDemoMode();
    const lack = findLack(entry, util.Utility.isOnline(), isOfDevice);
    // What is known stays while it is read anew.
    if (lack === 'loading' && this.lack.peek() === '') return;
    batch(() => {
      this.lack.value = lack;
      this.isAwaited.value = false;
    });
  }

  /** Whether asking again may tell more. */
  get isToRepeat(): boolean {
    const lack = this.lack.peek();
    return lack === 'failed' || lack === 'offline';
  }
}

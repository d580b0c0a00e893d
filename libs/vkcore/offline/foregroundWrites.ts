import { Constants } from '../constants/index.ts';
import { Runtime } from '../runtime/runtime.ts';
import type { PendingTransactionQDescrip } from './descriptors/pendingTransactionQDescrip.ts';

type Entry = PendingTransactionQDescrip;

const isMark = ({ type }: Entry) => type === Constants.OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD;

/**
 * Whether the server has to get a write before another one: else its older values might come last. Nothing but the next
 * mark rests on a favourite mark.
 */
const comesBefore = (one: Entry, other: Entry) =>
  one.seqNo > 0 &&
  one.seqNo < other.seqNo &&
  one.objId > 0 &&
  one.objId === other.objId &&
  isMark(one) === isMark(other);

/**
 * Writes that are on their way to the server while the user waits for the outcome. They lie in the queue for the case that
 * the app dies over them: its next run sends them then. As long as this run lasts, the queue leaves them alone.
 */
export class ForegroundWrites {
  readonly #entries = new Set<Entry>();
  /** Called when one of them is released. */
  readonly #listeners: (() => void)[] = [];

  static get current(): ForegroundWrites {
    return Runtime.current.get(ForegroundWrites);
  }

  /** To be called before an entry is stored: it has its number when others can read it. */
  add(entry: Entry): void {
    this.#entries.add(entry);
  }

  release(entry: Entry): void {
    this.#entries.delete(entry);
    for (const hear of this.#listeners.splice(0)) hear();
  }

  /**
   * Resolves when no earlier write of the same records is on its way, such as one that another screen has sent. Whether there
   * was any.
   */
  async untilEarlierDone(entries: readonly Entry[]): Promise<boolean> {
    const first = Math.min(...entries.map(({ seqNo }) => seqNo));
    // Two saves of the same two records must not wait for each other.
    const isEarlier = (other: Entry) => other.seqNo < first && entries.some((entry) => comesBefore(other, entry));
    let hasWaited = false;
    while ([...this.#entries].some(isEarlier)) {
      hasWaited = true;
      await new Promise<void>((resolve) => this.#listeners.push(resolve));
    }
    return hasWaited;
  }

  get seqNos(): readonly number[] {
    return [...this.#entries].map(({ seqNo }) => seqNo);
  }

  /** The entries that wait for the queue to be sent. */
  exclude(entries: readonly Entry[]): readonly Entry[] {
    const { seqNos } = this;
    return entries.filter(({ seqNo }) => !seqNos.includes(seqNo));
  }

  /** Those of them that may be sent now. */
  findReady(entries: readonly Entry[]): readonly Entry[] {
    const attended = [...this.#entries];
    return this.exclude(entries).filter((entry) => !attended.some((other) => comesBefore(other, entry)));
  }
}

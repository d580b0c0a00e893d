import { Constants } from '../constants/index.ts';
import { Runtime } from '../runtime/runtime.ts';
import type { PendingTransactionQDescrip } from './descriptors/pendingTransactionQDescrip.ts';

type Entry = PendingTransactionQDescrip;

const isFavoriteMark = ({ type }: Entry) => type === Constants.OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD;

/**
 * Whether the server must receive one write before the other, so that older values don't overwrite newer ones. Favorite
 * marks and other writes don't depend on each other.
 */
export const mustPrecede = (one: Entry, other: Entry) =>
  one.seqNo > 0 &&
  one.seqNo < other.seqNo &&
  one.objId > 0 &&
  one.objId === other.objId &&
  isFavoriteMark(one) === isFavoriteMark(other);

/**
 * Writes that are being sent while the user waits for the outcome. They are also in the queue, so that the next run
 * sends them if the app dies. During this run, the queue skips them.
 */
export class ForegroundWrites {
  readonly #entries = new Set<Entry>();
  /** Called when a write is released. */
  readonly #listeners: (() => void)[] = [];

  static get current(): ForegroundWrites {
    return Runtime.current.get(ForegroundWrites);
  }

  /**
   * Call this before the entry is stored. Storing it sets its number, so the queue skips the entry as soon as it can
   * read it.
   */
  add(entry: Entry): void {
    this.#entries.add(entry);
  }

  release(entry: Entry): void {
    this.#entries.delete(entry);
    for (const listener of this.#listeners.splice(0)) listener();
  }

  /**
   * Resolves when no earlier write of the same records is in flight, such as one from another screen. Returns whether
   * there was one.
   */
  async waitForEarlierWrites(entries: readonly Entry[]): Promise<boolean> {
    const first = Math.min(...entries.map(({ seqNo }) => seqNo));
    // Prevents a deadlock between two saves of the same two records.
    const isEarlier = (other: Entry) => other.seqNo < first && entries.some((entry) => mustPrecede(other, entry));
    const mustWait = () => [...this.#entries].some(isEarlier);
    const hasWaited = mustWait();
    while (mustWait()) await new Promise<void>((resolve) => this.#listeners.push(resolve));
    return hasWaited;
  }

  get seqNos(): readonly number[] {
    return [...this.#entries].map(({ seqNo }) => seqNo);
  }

  /** Returns the entries that the queue has to send. */
  exclude(entries: readonly Entry[]): readonly Entry[] {
    const { seqNos } = this;
    return entries.filter(({ seqNo }) => !seqNos.includes(seqNo));
  }

  /** Returns the entries that can be sent now. */
  findReady(entries: readonly Entry[]): readonly Entry[] {
    const foregroundEntries = [...this.#entries];
    return this.exclude(entries).filter((entry) => !foregroundEntries.some((other) => mustPrecede(other, entry)));
  }
}

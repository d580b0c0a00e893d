import { Runtime } from '../runtime/runtime.ts';
import type { PendingTransactionQDescrip } from './descriptors/pendingTransactionQDescrip.ts';

type Entry = PendingTransactionQDescrip;

/**
 * Writes that are on their way to the server while the user waits for the outcome. They lie in the queue for the case that
 * the app dies over them: its next run sends them then. As long as this run lasts, the queue leaves them alone.
 */
export class AttendedWrites {
  readonly #entries = new Set<Entry>();

  static get current(): AttendedWrites {
    return Runtime.current.get(AttendedWrites);
  }

  /** To be called before an entry is stored: it has its number when others can read it. */
  attend(entry: Entry): void {
    this.#entries.add(entry);
  }

  release(entry: Entry): void {
    this.#entries.delete(entry);
  }

  get seqNos(): readonly number[] {
    return [...this.#entries].map(({ seqNo }) => seqNo);
  }

  /** The entries that wait for the queue to be sent. */
  leaveOut(entries: readonly Entry[]): readonly Entry[] {
    const { seqNos } = this;
    return entries.filter(({ seqNo }) => !seqNos.includes(seqNo));
  }
}

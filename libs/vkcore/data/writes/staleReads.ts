import { StoredOutcomes } from '../../offline/storedOutcomes.ts';
import { Runtime } from '../../runtime/runtime.ts';

/** Tracks reads and writes that are in flight at the same time. */
class ReadWriteRaces {
  endedWrites = 0;
  /** Reads that are repeated because a write has overtaken them. */
  readonly repeated = new Set<Promise<unknown>>();
  /** Answers that are being stored. */
  readonly beingStored = new Set<Promise<unknown>>();
}

function trackUntilDone<T>(work: Promise<T>, running: Set<Promise<unknown>>): Promise<T> {
  running.add(work);
  return work.finally(() => running.delete(work));
}

/**
 * Returns a function that tells whether a write has ended since, successfully or not. Answers to earlier reads may lack
 * that write.
 */
export function watchWrites(runtime: Runtime): () => boolean {
  const races = runtime.get(ReadWriteRaces);
  const before = races.endedWrites;
  return () => races.endedWrites !== before;
}

/** Await this before storing the outcome of a write, so that earlier answers are stored first. */
export async function noteEndedWrite(runtime: Runtime): Promise<void> {
  const races = runtime.get(ReadWriteRaces);
  races.endedWrites++;
  await Promise.allSettled(races.beingStored);
}

/**
 * Reads records. Reads them again if a write has ended in the meantime, because the outdated answer would undo that
 * write on the device and on the screen. `store` stores the answer. Writes wait for it, so it must not send requests.
 */
export async function readFresh<Answer, Result>(
  read: () => Promise<Answer>,
  store: (answer: Answer) => Promise<Result>,
): Promise<Result> {
  const runtime = Runtime.current;
  const { repeated, beingStored } = runtime.get(ReadWriteRaces);
  const isOvertaken = watchWrites(runtime);
  const answer = await read();
  return isOvertaken() ? trackUntilDone(readFresh(read, store), repeated) : trackUntilDone(store(answer), beingStored);
}

/**
 * Reads records, and applies their pending writes. Repeats both if a write has left the queue in the meantime: records
 * from before that, without the write, would show the old values again.
 */
export async function readWithQueue<Result>(read: () => Promise<Result>): Promise<Result> {
  const { repeated } = Runtime.current.get(ReadWriteRaces);
  const hasLostWrite = StoredOutcomes.current.watch();
  const result = await read();
  return (await hasLostWrite()) ? trackUntilDone(readWithQueue(read), repeated) : result;
}

/**
 * Call this between writes that are sent one after another. Otherwise, a repeated read would only get an answer after
 * the last of them.
 */
export async function waitForRepeatedReads(runtime: Runtime): Promise<void> {
  await Promise.allSettled(runtime.get(ReadWriteRaces).repeated);
}

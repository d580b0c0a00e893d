import { Runtime } from '../../runtime/runtime.ts';

/** Where reads and writes cross on their way to the server and back. */
class ReadWriteRaces {
  endedWrites = 0;
  /** Reads that a write has overtaken, and that are asked again. */
  readonly repeated = new Set<Promise<unknown>>();
  /** Answers that are being stored. */
  readonly taken = new Set<Promise<unknown>>();
}

function during<T>(work: Promise<T>, open: Set<Promise<unknown>>): Promise<T> {
  open.add(work);
  return work.finally(() => open.delete(work));
}

/** Returns a check for whether a write has ended since, well or not. What was asked before may not know of it. */
export function watchWrites(runtime: Runtime): () => boolean {
  const crossings = runtime.get(ReadWriteRaces);
  const before = crossings.endedWrites;
  return () => crossings.endedWrites !== before;
}

/** To be awaited before the outcome of a write is stored: it must come after the answers that were there before it. */
export async function noteEndedWrite(runtime: Runtime): Promise<void> {
  const crossings = runtime.get(ReadWriteRaces);
  crossings.endedWrites++;
  await Promise.allSettled(crossings.taken);
}

/**
 * Reads records, and asks again when a write has overtaken the answer: that would undo the write on the device and on the
 * screen. `take` stores the answer. Writes wait for it, so it must not ask the server.
 */
export async function readFresh<Answer, Result>(
  ask: () => Promise<Answer>,
  take: (answer: Answer) => Promise<Result>,
): Promise<Result> {
  const runtime = Runtime.current;
  const { repeated, taken } = runtime.get(ReadWriteRaces);
  const isOvertaken = watchWrites(runtime);
  const answer = await ask();
  return isOvertaken() ? during(readFresh(ask, take), repeated) : during(take(answer), taken);
}

/** For callers that send one write after the other: an overtaken read would otherwise get no answer before the last of them. */
export async function waitForRepeatedReads(runtime: Runtime): Promise<void> {
  await Promise.allSettled(runtime.get(ReadWriteRaces).repeated);
}

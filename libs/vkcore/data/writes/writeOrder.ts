import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';

class WriteOrder {
  readonly lastWrites = new WeakMap<Row, Promise<unknown>>();
  readonly runningWrites = new Set<Promise<unknown>>();
}

/**
 * Runs writes of the same rows one after another. A second press on "Save" then finds nothing left to save, instead of
 * creating the record twice.
 */
export function runAfterEarlierWrites<T>(rows: readonly Row[], write: () => Promise<T>): Promise<T> {
  const { lastWrites, runningWrites } = Runtime.current.get(WriteOrder);
  const result = Promise.allSettled(rows.map((row) => lastWrites.get(row))).then(write);
  for (const row of rows) lastWrites.set(row, result);
  runningWrites.add(result);
  return result.finally(() => runningWrites.delete(result));
}

/** Resolves when all running writes have reached the server or the queue, or have failed. */
export async function untilWritesDone(): Promise<void> {
  await Promise.allSettled(Runtime.current.get(WriteOrder).runningWrites);
}

import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';

class Turns {
  readonly last = new WeakMap<Row, Promise<unknown>>();
  readonly open = new Set<Promise<unknown>>();
}

/**
 * Lets a write of rows wait for those begun before. A second press on "Save" then finds nothing left to save, where it
 * would create the record twice.
 */
export function takeTurn<T>(rows: readonly Row[], write: () => Promise<T>): Promise<T> {
  const { last, open } = Runtime.current.get(Turns);
  const turn = Promise.allSettled(rows.map((row) => last.get(row))).then(write);
  for (const row of rows) last.set(row, turn);
  open.add(turn);
  return turn.finally(() => open.delete(turn));
}

/** Resolves when the writes that have begun are with the server or in the queue, or have failed. */
export async function untilWritesDone(): Promise<void> {
  await Promise.allSettled(Runtime.current.get(Turns).open);
}

/*
 * Starts four overlapping reads, finishes them out of order and checks which answers `ReadOrder`
 * lets through.
 */
import { expect, it } from 'vitest';
import { ReadOrder } from './readOrder.ts';

it('discards an answer that arrives after the answer to a later read', async () => {
  const order = new ReadOrder();
  const finish: ((answer?: string) => void)[] = [];
  const reads = [0, 1, 2, 3].map((index) =>
    order.run(
      () =>
        new Promise<string | undefined>((resolve) => {
          // Runs synchronously within `run`, so all four resolvers exist before the loop.
          finish[index] = resolve;
        }),
    ),
  );
  // The last read fails, so the third one is the latest.
  for (const [index, answer] of [[1, 'second'], [0, 'first'], [3], [2, 'third']] as const) {
    finish[index]?.(answer);
    await reads[index];
  }
  // The failed read leaves the last answered number at 2, so number 3 still passes.
  expect(await Promise.all(reads)).toEqual([undefined, 'second', 'third', undefined]);
});

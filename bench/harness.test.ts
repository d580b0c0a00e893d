import { expect, it } from 'vitest';
import { measure, run } from './harness.ts';

it('measures work and baseline in turn, each with its own subject', async () => {
  const calls: string[] = [];
  measure({
    name: 'in turn',
    rounds: 1,
    prepare: async (side) => ({ side }),
    work: ({ side }) => calls.push(`work on ${side}`),
    baseline: ({ side }) => calls.push(`baseline on ${side}`),
    cleanUp: ({ side }) => calls.push(`clean ${side}`),
  });
  await run('in turn');
  const round = ['work on work', 'clean work', 'baseline on baseline', 'clean baseline'];
  // Two rounds to warm up, and one that is measured.
  expect(calls).toEqual([...round, ...round, ...round]);
});

it('cleans up and reports the error when the work fails', async () => {
  const cleaned: number[] = [];
  measure({
    name: 'failing',
    prepare: () => 7,
    work: () => Promise.reject(new Error('disk full')),
    baseline: () => undefined,
    cleanUp: (subject) => cleaned.push(subject),
  });
  await expect(run('failing')).rejects.toThrow('disk full');
  expect(cleaned).toEqual([7]);
});

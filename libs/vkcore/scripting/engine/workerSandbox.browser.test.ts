import { afterEach, expect, test } from 'vitest';
import type { AnswerCall } from './sandbox.ts';
import { WorkerSandbox } from './workerSandbox.ts';

let end = new AbortController();

afterEach(() => {
  end.abort();
  end = new AbortController();
});

/** Runs a text that can call `tell`. */
const run = (sandbox: WorkerSandbox, text: string, answer: AnswerCall = async () => '{}') =>
  sandbox.run({ text, kinds: [['tell']], objects: {}, functions: { kind: 0, id: 0 } }, answer);

test('a script that never ends holds up neither the page nor the next script', async () => {
  const sandbox = new WorkerSandbox(end.signal);
  let longest = 0;
  let last = performance.now();
  const timer = setInterval(() => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  }, 5);
  await expect(run(sandbox, 'for (;;) {}')).rejects.toThrow('interrupted');
  clearInterval(timer);
  expect(longest).toBeLessThan(100);

  const told: string[] = [];
  await run(sandbox, `tell(tell('a') + 'b')`, async ({ parameters }) => {
    told.push(parameters);
    return JSON.stringify({ value: 'c' });
  });
  expect(told).toEqual(['[{"value":"a"}]', '[{"value":"cb"}]']);
});

test('the end of the app ends a script that waits', async () => {
  const waiting = run(new WorkerSandbox(end.signal), 'tell()', () => {
    end.abort();
    return new Promise(() => {});
  });
  await expect(waiting).rejects.toThrow('The app has ended');
});

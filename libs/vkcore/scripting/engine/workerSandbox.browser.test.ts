/*
 * Runs real workers in a browser to check that a script which loops or waits forever is ended, and
 * that the page and later scripts go on.
 */
import { afterEach, expect, test } from 'vitest';
import type { AnswerCall } from './sandbox.ts';
import { WorkerSandbox } from './workerSandbox.ts';

let appEnd = new AbortController();

// Ends workers that a test has left running. An aborted controller can't be reset, so the next
// test needs a new one.
afterEach(() => {
  appEnd.abort();
  appEnd = new AbortController();
});

/** Runs a script that can call `tell`. */
const run = (sandbox: WorkerSandbox, text: string, answer: AnswerCall = async () => '{}') =>
  sandbox.run({ text, kinds: [['tell']], objects: {}, functions: { kind: 0, id: 0 } }, answer);

test('an endless script blocks neither the page nor the next script', async () => {
  const sandbox = new WorkerSandbox(appEnd.signal);
  let timerCalls = 0;
  let timer: ReturnType<typeof setInterval> | undefined;
  const looping = run(sandbox, 'tell(); for (;;) {}', async () => {
    timer = setInterval(() => timerCalls++, 5);
    return '{}';
  });
  // The interpreter's limit of 2 seconds applies here, well before the 30 seconds after which the
  // worker would be terminated.
  await expect(looping).rejects.toThrow('interrupted');
  clearInterval(timer);
  // On the page's main thread, the loop would stop the timer.
  expect(timerCalls).toBeGreaterThan(10);

  const events: string[] = [];
  // The inner call is answered with "c", so the outer one passes "c" + "b".
  await run(sandbox, `tell(tell('a') + 'b')`, async ({ parameters }) => {
    events.push(parameters);
    return JSON.stringify({ value: 'c' });
  });
  expect(events).toEqual(['[{"value":"a"}]', '[{"value":"cb"}]']);
});

test('the end of the app ends a script that is waiting for an answer', async () => {
  // Aborts while the call is pending, and never answers it.
  const unansweredScript = run(new WorkerSandbox(appEnd.signal), 'tell()', () => {
    appEnd.abort();
    return new Promise(() => {});
  });
  await expect(unansweredScript).rejects.toThrow('The app has ended');
});

import { afterEach, expect, test } from 'vitest';
import type { AnswerCall } from './sandbox.ts';
import { WorkerSandbox } from './workerSandbox.ts';

let end = new AbortController();

afterEach(() => {
  end.abort();
  end = new AbortController();
});

/** Runs a script that can call `tell`. */
const run = (sandbox: WorkerSandbox, text: string, answer: AnswerCall = async () => '{}') =>
  sandbox.run({ text, kinds: [['tell']], objects: {}, functions: { kind: 0, id: 0 } }, answer);

test('an endless script blocks neither the page nor the next script', async () => {
  const sandbox = new WorkerSandbox(end.signal);
  let turns = 0;
  let timer: ReturnType<typeof setInterval> | undefined;
  const looping = run(sandbox, 'tell(); for (;;) {}', async () => {
    timer = setInterval(() => turns++, 5);
    return '{}';
  });
  await expect(looping).rejects.toThrow('interrupted');
  clearInterval(timer);
  // On the page's main thread, the loop would stop the timer.
  expect(turns).toBeGreaterThan(10);

  const events: string[] = [];
  await run(sandbox, `tell(tell('a') + 'b')`, async ({ parameters }) => {
    events.push(parameters);
    return JSON.stringify({ value: 'c' });
  });
  expect(events).toEqual(['[{"value":"a"}]', '[{"value":"cb"}]']);
});

test('the end of the app ends a script that is waiting for an answer', async () => {
  const waiting = run(new WorkerSandbox(end.signal), 'tell()', () => {
    end.abort();
    return new Promise(() => {});
  });
  await expect(waiting).rejects.toThrow('The app has ended');
});

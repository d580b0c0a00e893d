/*
 * Connects the page to the script worker: it posts a script, answers the calls that come back, and
 * settles when the worker reports the end. Callers must wait for one run to end before they start
 * another, because messages don't tell which run they belong to.
 */
import { type AnswerCall, type Sandbox, type SandboxScript, sandboxLimits } from './sandbox.ts';
import type { FromWorker, ToWorker } from './scripts.worker.ts';

/**
 * Runs scripts in a worker, one at a time, so that an endless script doesn't block the page. The worker starts with the
 * first script, and is terminated if a script doesn't end in time.
 */
export class WorkerSandbox implements Sandbox {
  #worker: Worker | undefined;

  constructor(readonly ended: AbortSignal) {
    ended.addEventListener('abort', () => this.#stop(), { once: true });
  }

  run(script: SandboxScript, answer: AnswerCall): Promise<void> {
    const worker = this.#start();
    const send = (message: ToWorker) => worker.postMessage(message);
    // Aborted when the run ends, which removes its timer and listeners together.
    const runEnd = new AbortController();
    const { signal } = runEnd;
    const run = new Promise<void>((resolve, reject) => {
      const giveUp = (reason: string) => {
        // Terminating is the only way to stop a worker that no longer responds. The next run then
        // starts a new one.
        this.#stop();
        reject(new Error(reason));
      };
      const timer = setTimeout(giveUp, sandboxLimits.totalTime, 'The script took too long');
      signal.addEventListener('abort', () => clearTimeout(timer));
      this.ended.addEventListener('abort', () => giveUp('The app has ended'), { signal });
      worker.addEventListener('error', ({ message }) => giveUp(`The worker failed: ${message || 'not loaded'}`), {
        signal,
      });
      const receive = async ({ data }: MessageEvent<FromWorker>) => {
        if ('call' in data) {
          const callAnswer = await answer(data.call);
          // The run may have timed out while the answer was pending. No script is waiting for it
          // then.
          if (!signal.aborted) send({ answer: callAnswer });
        } else if (data.error === undefined) resolve();
        else reject(new Error(data.error));
      };
      worker.addEventListener('message', receive, { signal });
    });
    send({ script });
    // The worker is reused, so without this, old listeners would also answer the calls of the next
    // script.
    return run.finally(() => runEnd.abort());
  }

  #start(): Worker {
    this.#worker ??= new Worker(new URL('./scripts.worker.ts', import.meta.url), { type: 'module' });
    return this.#worker;
  }

  #stop(): void {
    this.#worker?.terminate();
    this.#worker = undefined;
  }
}

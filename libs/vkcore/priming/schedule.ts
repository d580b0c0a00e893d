import { CoreSession } from '../model/coreSession.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { store } from '../state/store.ts';
import { hasServer } from './primingRun.ts';
import { isSameSession, markSession } from './sessionMark.ts';

const minute = 60_000;

/** Delay before a run, in milliseconds, so that the first screen and pending writes go first. */
const startDelay = 2000;

/** Milliseconds until the next run, by the outcome of the last one. */
const pauses = { complete: 60 * minute, failed: 5 * minute, interrupted: 0 };

export type Outcome = keyof typeof pauses;

/** Starts a full run whenever one is due and the server is available, until it's ended or the user signs out. */
export class Schedule {
  readonly #stopListening: readonly (() => void)[];
  #timer: ReturnType<typeof setTimeout> | undefined;
  #nextRunTime = 0;
  /** True if the last run failed. The server may have refused the credentials. */
  #hasFailed = false;
  #lastCredentials: unknown;

  constructor(
    { platform }: Runtime,
    private readonly traverse: () => Promise<Outcome>,
  ) {
    markSession();
    const isReachable = () => store.getState().common.isServerReachable;
    let wasReachable = isReachable();
    this.#stopListening = [
      platform.network.onChange(() => this.#scheduleCheck(startDelay)),
      // If the server was down at the start, it becomes available again without a network change.
      store.subscribe(() => {
        if (isReachable() && !wasReachable) this.#scheduleCheck(startDelay);
        wasReachable = isReachable();
      }),
    ];
    this.#scheduleCheck(startDelay);
  }

  end(): void {
    clearTimeout(this.#timer);
    for (const stop of this.#stopListening) stop();
  }

  /** Regularly checks the clock instead of using one long timer, since timers stop while the phone sleeps. */
  #scheduleCheck(milliseconds: number): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#check(), milliseconds);
  }

  async #check(): Promise<void> {
    if (!isSameSession()) return this.end();
    this.#scheduleCheck(minute);
    const credentials = CoreSession.current.properties?.authHeaders;
    const hasSignedInAgain = this.#hasFailed && credentials !== this.#lastCredentials;
    if ((Date.now() < this.#nextRunTime && !hasSignedInAgain) || !hasServer()) return;
    this.#lastCredentials = credentials;
    const outcome = await this.traverse();
    this.#hasFailed = outcome === 'failed';
    this.#nextRunTime = Date.now() + pauses[outcome];
  }
}

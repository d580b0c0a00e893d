import type { Runtime } from '../runtime/runtime.ts';
import { store } from '../state/store.ts';
import { hasServer } from './primingRun.ts';
import { isSameSession, markSession } from './sessionMark.ts';

const minute = 60_000;

/** Milliseconds that the first screen, or the writes that waited for the network, have the phone to themselves. */
const headStart = 2000;

/** Milliseconds from a run to the next, by how it went. */
const pauses = { complete: 60 * minute, failed: 5 * minute, interrupted: 0 };

export type Outcome = keyof typeof pauses;

/** Begins a full run whenever one is due and there is a server, until it is ended or the user signs out. */
export class Schedule {
  readonly #stopListening: readonly (() => void)[];
  #timer: ReturnType<typeof setTimeout> | undefined;
  #due = 0;

  constructor(
    { platform }: Runtime,
    private readonly traverse: () => Promise<Outcome>,
  ) {
    markSession();
    const isReachable = () => store.getState().common.isServerReachable;
    let wasReachable = isReachable();
    this.#stopListening = [
      platform.network.onChange(() => this.#lookIn(headStart)),
      // After a start without the server, it comes back on the same network.
      store.subscribe(() => {
        if (isReachable() && !wasReachable) this.#lookIn(headStart);
        wasReachable = isReachable();
      }),
    ];
    this.#lookIn(headStart);
  }

  end(): void {
    clearTimeout(this.#timer);
    for (const stop of this.#stopListening) stop();
  }

  /** By the clock, not by one long timer: timers stand still while the phone sleeps. */
  #lookIn(milliseconds: number): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#look(), milliseconds);
  }

  async #look(): Promise<void> {
    if (!isSameSession()) return this.end();
    this.#lookIn(minute);
    if (Date.now() < this.#due || !hasServer()) return;
    const outcome = await this.traverse();
    this.#due = Date.now() + pauses[outcome];
  }
}

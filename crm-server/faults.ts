import { compileRequestPattern } from './pathPattern.ts';
import type { Answer } from './route.ts';

/** Something that can go wrong with a request. */
export type FaultEffect =
  /** Milliseconds before the request is processed. It's processed even if the caller has given up by then. */
  | { readonly delay: number }
  /** The connection breaks, so that the caller never learns the outcome of the request. */
  | { readonly drop: 'before the work' | 'after the work' }
  /** This answer is sent, and the request isn't processed. */
  | Answer
  /** The request is processed, but its answer is broken JSON. */
  | { readonly malformed: true };

export type Fault = FaultEffect & {
  /** The affected requests, written like a route: "PATCH /records/:type/:key", or "* /records/*" for any method. */
  readonly on: string;
  /** Affects only requests whose query contains this text. For a socket, the frame must contain it. */
  readonly asks?: string;
  /** Number of requests to affect. Defaults to 1. With `Infinity`, the fault lasts until it's removed. */
  readonly times?: number;
};

interface ActiveFault {
  readonly fault: Fault;
  readonly matches: (method: string, path: string) => boolean;
  remaining: number;
}

/** The faults that tests have added. */
export class Faults {
  readonly #activeFaults = new Set<ActiveFault>();

  /** Adds a fault. Returns the function that removes it. */
  add(fault: Fault): () => void {
    const activeFault: ActiveFault = { fault, matches: compileRequestPattern(fault.on), remaining: fault.times ?? 1 };
    this.#activeFaults.add(activeFault);
    return () => this.#activeFaults.delete(activeFault);
  }

  /** Returns the faults that affect this request: at most one delay and one other fault, the oldest of each. */
  take(
    method: string,
    path: string,
    query = '',
  ): { readonly delay: number; readonly effect: Exclude<FaultEffect, { delay: number }> | undefined } {
    let delay: number | undefined;
    let effect: Exclude<FaultEffect, { delay: number }> | undefined;
    for (const activeFault of this.#activeFaults) {
      if (!activeFault.matches(method, path) || !query.includes(activeFault.fault.asks ?? '')) continue;
      if ('delay' in activeFault.fault) {
        if (delay !== undefined) continue;
        delay = activeFault.fault.delay;
      } else {
        if (effect !== undefined) continue;
        effect = activeFault.fault;
      }
      activeFault.remaining--;
      if (activeFault.remaining <= 0) this.#activeFaults.delete(activeFault);
    }
    return { delay: delay ?? 0, effect };
  }
}

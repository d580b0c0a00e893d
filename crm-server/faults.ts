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

interface Order {
  readonly fault: Fault;
  readonly isMet: (method: string, path: string) => boolean;
  left: number;
}

/** The faults that tests have added. */
export class Faults {
  readonly #orders = new Set<Order>();

  /** Adds a fault. Returns the function that removes it. */
  add(fault: Fault): () => void {
    const order: Order = { fault, isMet: compileRequestPattern(fault.on), left: fault.times ?? 1 };
    this.#orders.add(order);
    return () => this.#orders.delete(order);
  }

  /** Returns the faults that affect this request: at most one delay and one other fault, the oldest of each. */
  take(
    method: string,
    path: string,
    query = '',
  ): { readonly delay: number; readonly effect: Exclude<FaultEffect, { delay: number }> | undefined } {
    let delay: number | undefined;
    let effect: Exclude<FaultEffect, { delay: number }> | undefined;
    for (const order of this.#orders) {
      if (!order.isMet(method, path) || !query.includes(order.fault.asks ?? '')) continue;
      if ('delay' in order.fault) {
        if (delay !== undefined) continue;
        delay = order.fault.delay;
      } else {
        if (effect !== undefined) continue;
        effect = order.fault;
      }
      order.left--;
      if (order.left <= 0) this.#orders.delete(order);
    }
    return { delay: delay ?? 0, effect };
  }
}

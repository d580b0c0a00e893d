import { compileRequestPattern } from './pathPattern.ts';
import type { Answer } from './route.ts';

/** What a request can meet. */
export type Trouble =
  /** Milliseconds before the work, which is done even when the caller has given up by then. */
  | { readonly delay: number }
  /** The line drops, so that the caller never learns what became of the request. */
  | { readonly drop: 'before the work' | 'after the work' }
  /** This answer instead of the work. */
  | Answer
  /** The work is done, its answer arrives as broken JSON. */
  | { readonly malformed: true };

export type Fault = Trouble & {
  /** The requests it waits for, as in a route: "PATCH /records/:type/:key", or "* /records/*" for any method. */
  readonly on: string;
  /** Only those of them whose query holds this text. */
  readonly asks?: string;
  /** How many of them it meets: one unless given. `Infinity` lasts until it is taken back. */
  readonly times?: number;
};

interface Order {
  readonly fault: Fault;
  readonly isMet: (method: string, path: string) => boolean;
  left: number;
}

/** The faults that tests have ordered. */
export class Faults {
  readonly #orders = new Set<Order>();

  /** Calling the result takes the fault back. */
  order(fault: Fault): () => void {
    const order: Order = { fault, isMet: compileRequestPattern(fault.on), left: fault.times ?? 1 };
    this.#orders.add(order);
    return () => this.#orders.delete(order);
  }

  /** What this request meets: at most one delay and one other trouble, of each the one ordered first. */
  meet(
    method: string,
    path: string,
    query = '',
  ): { readonly delay: number; readonly trouble: Exclude<Trouble, { delay: number }> | undefined } {
    let delay: number | undefined;
    let trouble: Exclude<Trouble, { delay: number }> | undefined;
    for (const order of this.#orders) {
      if (!order.isMet(method, path) || !query.includes(order.fault.asks ?? '')) continue;
      if ('delay' in order.fault) {
        if (delay !== undefined) continue;
        delay = order.fault.delay;
      } else {
        if (trouble !== undefined) continue;
        trouble = order.fault;
      }
      order.left--;
      if (order.left <= 0) this.#orders.delete(order);
    }
    return { delay: delay ?? 0, trouble };
  }
}

import { batch } from './graph.ts';
import { ReadonlyObservable } from './readable.ts';

/** Value that notifies its readers when it's replaced. */
export class Observable<Value> extends ReadonlyObservable<Value> {
  protected current: Value;
  #pause = 0;
  #isWaiting = false;

  constructor(value: Value) {
    super();
    this.current = value;
  }

  override get value(): Value {
    this.track();
    return this.current;
  }

  override set value(value: Value) {
    if (Object.is(value, this.current)) return;
    this.current = value;
    this.changed();
  }

  override changed(): void {
    if (this.#pause === 0) {
      this.notify();
    } else {
      this.count();
      if (!this.#isWaiting) notifyLater(this, this.#pause);
      this.#isWaiting = true;
    }
  }

  /** Limits notifications to one in this time. Each of them is delayed accordingly. */
  rateLimit(milliseconds: number): this {
    this.#pause = milliseconds;
    return this;
  }

  notifyNow(): void {
    this.#isWaiting = false;
    this.notify();
  }
}

interface Delayed {
  notifyNow(): void;
}

/** Values with pending notifications, by delay. Thousands of values that change in the same task share one timer. */
const pendingByDelay = new Map<number, Set<Delayed>>();

function notifyLater(source: Delayed, pause: number): void {
  const others = pendingByDelay.get(pause);
  if (others) {
    others.add(source);
    return;
  }
  const due = new Set([source]);
  const close = () => pendingByDelay.get(pause) === due && pendingByDelay.delete(pause);
  pendingByDelay.set(pause, due);
  void Promise.resolve().then(close);
  setTimeout(() => {
    close();
    batch(() => {
      for (const changed of due) changed.notifyNow();
    });
  }, pause);
}

export function observable<Value>(value: Value): Observable<Value>;
export function observable<Value>(): Observable<Value | undefined>;
export function observable<Value>(value?: Value): Observable<Value | undefined> {
  return new Observable(value);
}

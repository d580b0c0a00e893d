import { type Observable, observable } from 'kxs/kxobservable';
import { Constants } from '../../vocabulary/index.ts';

/** Writes a value that cards follow. It is made on the first fill and kept, so that they stay bound to it. */
export function write<Value>(held: Observable<Value> | undefined, value: Value): Observable<Value> {
  if (!held) return observable(value);
  held.value = value;
  return held;
}

/** For what changes often while rows arrive. */
export function writeCalmly<Value>(held: Observable<Value> | undefined, value: Value): Observable<Value> {
  return held ? write(held, value) : observable(value).rateLimit(Constants.OBSERVABLE_RATE_LIMIT);
}

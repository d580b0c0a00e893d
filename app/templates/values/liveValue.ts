import { type Observable, observable } from 'kxs/kxobservable';
import { Constants } from '../../vocabulary/index.ts';

/** Writes a value to an observable, which the first call creates. Cards stay bound to it. */
export function write<Value>(held: Observable<Value> | undefined, value: Value): Observable<Value> {
  if (!held) return observable(value);
  held.value = value;
  return held;
}

/** Like `write`, but notifies less often. For values that change many times while rows arrive. */
export function writeRateLimited<Value>(held: Observable<Value> | undefined, value: Value): Observable<Value> {
  return held ? write(held, value) : observable(value).rateLimit(Constants.OBSERVABLE_RATE_LIMIT);
}

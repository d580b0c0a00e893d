import { type Observable, observable } from 'kxs/kxobservable';
import { Constants } from '../../vocabulary/index.ts';

/** Writes a value to an observable, which the first call creates. Cards stay bound to it. */
export function write<Value>(current: Observable<Value> | undefined, value: Value): Observable<Value> {
  if (!current) return observable(value);
  current.value = value;
  return current;
}

/** Like `write`, but notifies less often. For values that change many times while rows arrive. */
export function writeRateLimited<Value>(current: Observable<Value> | undefined, value: Value): Observable<Value> {
  return current ? write(current, value) : observable(value).rateLimit(Constants.OBSERVABLE_RATE_LIMIT);
}

import { Map2D } from '../util/map2d.ts';

/** Names what a component keeps in a cache: `const styles = new CacheKey<CSSStyle>()`, once for all components of a class. */
export class CacheKey<Value> {
  /** By the contents of each cache. */
  readonly values = new WeakMap<object, Value>();
}

/** What a component has worked out, until it is cleared. */
export class BaseComponentCache {
  #content = {};

  clearCache(): void {
    this.#content = {};
  }

  getFromCache<Value>(key: CacheKey<Value>): Value | undefined {
    return key.values.get(this.#content);
  }

  putToCache<Value>(key: CacheKey<Value>, value: Value): void {
    key.values.set(this.#content, value);
  }

  getFromCachedMap<SubKey, Value>(key: CacheKey<Map<SubKey, Value>>, subKey: SubKey): Value | undefined {
    return this.getFromCache(key)?.get(subKey);
  }

  putToCachedMap<SubKey, Value>(key: CacheKey<Map<SubKey, Value>>, subKey: SubKey, value: Value): void {
    const map = this.getFromCache(key) ?? new Map<SubKey, Value>();
    this.putToCache(key, map.set(subKey, value));
  }

  getFromCachedMap2D<First, Second, Value>(
    key: CacheKey<Map2D<First, Second, Value>>,
    first: First,
    second: Second,
  ): Value | undefined {
    return this.getFromCache(key)?.get(first, second);
  }

  putToCachedMap2D<First, Second, Value>(
    key: CacheKey<Map2D<First, Second, Value>>,
    first: First,
    second: Second,
    value: Value,
  ): void {
    const map = this.getFromCache(key) ?? new Map2D<First, Second, Value>();
    map.put(first, second, value);
    this.putToCache(key, map);
  }
}

import { Map2D } from '../util/map2d.ts';

/** Key of a cached value. Create it once for all components of a class: `const styles = new CacheKey<CSSStyle>()`. */
export class CacheKey<Value> {
  /** Values by the content object of their cache. Clearing a cache replaces that object. */
  readonly values = new WeakMap<object, Value>();
}

/** Cache for values that a component calculates. */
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

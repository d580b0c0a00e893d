/*
 * Checks how a component's options are combined with its defaults, and how computed values are
 * cached. The first tests pass options through `calcOptions` of a small set of defaults and
 * compare the result with both inputs. The last one fills one cache, reads it before and after
 * clearing, and uses a second cache to show that the keys themselves hold no values.
 */
import { expect, it } from 'vitest';
import { CSSStyle } from '../style/cssStyle.ts';
import type { Map2D } from '../util/map2d.ts';
import { BaseComponentCache, CacheKey } from './baseComponentCache.ts';
import { BaseComponentDefaults } from './baseComponentDefaults.ts';
import type { BaseOptions } from './contract.ts';

interface BarOptions extends BaseOptions {
  items?: readonly object[];
  converter?: object;
  labelStyle?: CSSStyle | string;
}

class BarDefaults extends BaseComponentDefaults<BarOptions> {
  constructor() {
    const labelStyle = new CSSStyle(`${BaseComponentDefaults.FONT_FAMILY_MIREL_12}color: #333333;`);
    const mirel = { animationOnDisplay: 'auto', animationDuration: 500, labelStyle };
    super({ mirel }, { dataProviderProps: ['items'] });
  }

  /**
   * Names the option that is handed over by reference, so that the merged options contain the
   * caller's own converter.
   */
  override getNoCloneObject() {
    return { converter: true } as const;
  }
}

it("merges options with the defaults without changing them, and doesn't copy data and converters", () => {
  const defaults = new BarDefaults();
  const options = { items: [{ value: 1 }], converter: { format: String }, labelStyle: 'color: red;' };
  const merged = defaults.calcOptions(options);
  expect(merged.items).toBe(options.items);
  expect(merged.converter).toBe(options.converter);
  expect(merged.animationOnDisplay).toBe('auto');
  // A style given as a string replaces single properties: the size of 12 pixels comes from the
  // defaults, while red takes the place of #333333.
  expect(String(merged.labelStyle)).toContain('font-size:12px; color:#ff0000;');
  merged.animationOnDisplay = 'zoom';
  expect(defaults.getDefaults().animationOnDisplay).toBe('auto');
  expect(String(defaults.getDefaults().labelStyle)).toContain('color:#333333;');
});

// A duration of zero turns the animation off, with or without a unit. In the last row, the 100 in
// `styleDefaults` wins over the 0 beside it.
it.each([
  { options: { animationDuration: 0 }, expected: 'none' },
  { options: { animationDuration: '0ms' }, expected: 'none' },
  { options: { styleDefaults: { animationDuration: 0 } }, expected: 'none' },
  { options: { styleDefaults: { animationDuration: 100 }, animationDuration: 0 }, expected: 'auto' },
])('sets the animation for $options to "$expected"', ({ options, expected }) => {
  expect(new BarDefaults().calcOptions(options).animationOnDisplay).toBe(expected);
});

it('caches values by one, two or three keys until the cache is cleared', () => {
  const [total, colors, widths] = [
    new CacheKey<number>(),
    new CacheKey<Map<string, string>>(),
    new CacheKey<Map2D<number, number, number>>(),
  ];
  const [cache, other] = [new BaseComponentCache(), new BaseComponentCache()];
  // Zero must come back as 0, not as a missing entry.
  cache.putToCache(total, 0);
  cache.putToCachedMap(colors, 'calls', 'red');
  cache.putToCachedMap2D(widths, 1, 2, 30);
  const read = () => [
    cache.getFromCache(total),
    cache.getFromCachedMap(colors, 'calls'),
    cache.getFromCachedMap2D(widths, 1, 2),
  ];
  expect(read()).toEqual([0, 'red', 30]);
  expect(other.getFromCache(total)).toBeUndefined();
  cache.clearCache();
  expect(read()).toEqual([undefined, undefined, undefined]);
});

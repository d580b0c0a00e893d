import { CacheKey } from '../../plx/component/baseComponentCache.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import type { Map2D } from '../../plx/util/map2d.ts';

// Keys of cached values that several files share. A key that only one file uses is declared there.

/** Keys of the options cache. `processDataObj` sets the booleans. */
export const hasLowHighSeries = new CacheKey<boolean>();
export const hasNegativeValues = new CacheKey<boolean>();
/** True if all items have the same width, so that one group represents all of them. */
export const hasConstantZValue = new CacheKey<boolean>();
/** True if a pie has so many series that it leaves out thin slices. */
export const hasLargeSeriesCount = new CacheKey<boolean>();
/** Diameters in pixels, by series and group. */
export const bubbleSizes = new CacheKey<Map2D<number, number, number>>();
/** Bounds of the drawn bars, by series and group. */
export const barDims = new CacheKey<Map2D<number, number, Rectangle>>();
/** Items that a dense series leaves out: for each series, a list by group. */
export const filteredItems = new CacheKey<Map<number, readonly boolean[]>>();

/** Keys of the render cache. */
export const dataFiltered = new CacheKey<boolean>();
export const plotAreaBackground = new CacheKey<Shape>();
/** Axis values per pixel, with half of the largest bubble's diameter kept free. */
export const xAxisBubbleRatio = new CacheKey<number>();
export const yAxisBubbleRatio = new CacheKey<number>();

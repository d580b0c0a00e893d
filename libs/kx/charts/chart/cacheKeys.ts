import { CacheKey } from '../../plx/component/baseComponentCache.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import type { Map2D } from '../../plx/util/map2d.ts';

// What one part of the chart works out and others read. Values that only one file uses have their keys there.

/** In the options cache, set when the data are read. */
export const hasLowHighSeries = new CacheKey<boolean>();
export const hasNegativeValues = new CacheKey<boolean>();
/** All items are equally wide, so that one group stands for all. */
export const hasConstantZValue = new CacheKey<boolean>();
/** So many series that thin slices of a pie are left out. */
export const hasLargeSeriesCount = new CacheKey<boolean>();
/** Diameters by series and group. */
export const bubbleSizes = new CacheKey<Map2D<number, number, number>>();
/** The bars as they were drawn, by series and group. */
export const barDims = new CacheKey<Map2D<number, number, Rectangle>>();
/** By series, and then by group: which items a dense series leaves out. */
export const filteredItems = new CacheKey<Map<number, readonly boolean[]>>();

/** In the cache of the render. */
export const dataFiltered = new CacheKey<boolean>();
export const plotAreaBackground = new CacheKey<Shape>();
/** Value for each pixel that is left beside half of the largest bubble. */
export const xAxisBubbleRatio = new CacheKey<number>();
export const yAxisBubbleRatio = new CacheKey<number>();

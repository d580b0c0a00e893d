/*
 * Checks the path data of ring sectors, mostly by their bounding boxes, since these can be worked
 * out by hand. Other cases look at the path itself: it must be empty without an area, and a hole
 * must run against the outer edge.
 */
import { describe, expect, it } from 'vitest';
import { PathUtils } from '../../plx/geom/pathUtils.ts';
import { drawRingSector, type RingSector } from './ringSector.ts';

/**
 * A quarter between three and twelve o'clock. As y grows downward, its box is the upper right one,
 * from (100, 50) to (150, 100).
 */
const disc = { cx: 100, cy: 100, radius: 50, start: 0, extent: 90 };

/** Returns the bounding box of the drawn path: x, y, width and height. */
function boxOf(sector: RingSector): readonly number[] {
  const { x, y, w, h } = PathUtils.getDimensions(PathUtils.createPathArray(drawRingSector(sector)));
  return [x, y, w, h].map((side) => Math.round(side * 10) / 10);
}

describe('a ring sector', () => {
  it.each<[what: string, change: Partial<RingSector>, box: readonly number[]]>([
    ['runs counterclockwise from three o’clock', {}, [100, 50, 50, 50]],
    ['starts at the given angle', { start: 90, extent: 180 }, [50, 50, 50, 100]],
    ['can be a whole disc', { extent: 360 }, [50, 50, 100, 100]],
    ['can be flattened, as if seen from the side', { extent: 360, radiusY: 25 }, [50, 75, 100, 50]],
    ['leaves half of the gap on each side', { gap: 4 }, [102, 50, 48, 48]],
    ['leaves space for a border', { inset: 3 }, [103, 53.1, 43.9, 43.9]],
    ['has the same gap at its inner edge', { innerRadius: 20, gap: 4 }, [102, 50, 48, 48]],
    ['stays visible if it is thinner than the gap', { extent: 1, gap: 10 }, [125, 99.3, 25, 0.5]],
  ])('%s', (_, change, box) => {
    const drawn = boxOf({ ...disc, ...change });
    // Each side may be off by up to one pixel.
    for (const [index, side] of box.entries()) expect(Math.abs((drawn[index] ?? 0) - side)).toBeLessThanOrEqual(1);
  });

  // The last case has an outer radius of 2 - 3 = -1, which is below the inner radius of 0.
  it.each([{ extent: 0 }, { innerRadius: 50 }, { radius: 2, inset: 3 }])('is empty with %j', (change) => {
    expect(drawRingSector({ ...disc, ...change })).toBe('');
  });

  it.each([360, 359.999999])('draws its hole in the opposite direction: %d degrees', (extent) => {
    // With the g flag, match returns whole arcs without their groups, so the sweep flag is read as
    // the last character of each. A circle consists of two arcs, first those of the rim, then
    // those of the hole.
    const arcs = drawRingSector({ ...disc, extent, innerRadius: 20 }).match(/A\S+ \S+ 0 \d (\d)/g) ?? [];
    expect(arcs.map((arc) => arc.at(-1))).toEqual(['0', '0', '1', '1']);
  });
});

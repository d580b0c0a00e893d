/*
 * Checks the arithmetic of `Matrix` and `Rectangle` against results worked out by hand. Each
 * transform in the table maps the point (1, 1), and its inverse then has to lead back there, so a
 * table entry needs an invertible matrix.
 */
import { describe, expect, it } from 'vitest';
import { Matrix } from './matrix.ts';
import { Point } from './point.ts';
import { Rectangle } from './rectangle.ts';

/**
 * Rotations by multiples of pi leave tiny rounding errors, so exact equality would fail.
 */
const expectNear = (point: Point, x: number, y: number) => {
  expect(point.x).toBeCloseTo(x, 9);
  expect(point.y).toBeCloseTo(y, 9);
};

describe('Matrix', () => {
  // In the first case, (1, 1) moves to (6, 8) and is then doubled to (12, 16). The opposite order
  // would give (7, 9).
  it.each([
    [
      'applies the second transform to the result of the first',
      new Matrix(1, 0, 0, 1, 5, 7).concat(new Matrix(2, 0, 0, 2)),
      12,
      16,
    ],
    ['rotates x toward y by a positive angle', new Matrix().rotate(Math.PI / 2), -1, 1],
    ['does not move the center of a scale', new Matrix().scale(2, 3, 1, 1), 1, 1],
    ['moves points away from the center of a scale', new Matrix().scale(2, 2, 10, 10), -8, -8],
    ['rotates a box around its center', new Matrix().translate(-2, -1).rotate(Math.PI).translate(2, 1), 3, 1],
  ])('%s', (_, matrix, x, y) => {
    expectNear(matrix.transformPoint(new Point(1, 1)), x, y);
    expectNear(matrix.invert().transformPoint(new Point(x, y)), 1, 1);
  });

  it('writes its coefficients in the order of SVG', () => {
    // The constructor takes the coefficients row by row, SVG column by column, so the second and
    // third swap places.
    expect(new Matrix(1, 2, 3, 4, 5, 6).toSvg()).toBe('matrix(1,3,2,4,5,6)');
    expect(new Matrix().toSvg()).toBe('matrix(1,0,0,1,0,0)');
  });

  it('can be rebuilt from its components after one of them has changed', () => {
    // The parts are x and y translation, x and y scale, and rotation in radians. A mirrored x axis
    // shows as a negative scale, not as a rotation.
    expect(new Matrix(-2, 0, 0, 3, 10, 20)._decompose()).toEqual([10, 20, -2, 3, 0]);
    // 2.5 is more than a quarter turn, yet both scales have to stay positive.
    const parts = new Matrix().scale(2, 3).rotate(2.5).translate(10, 20)._decompose();
    parts[Matrix._DECOMP_SX] = 5;
    const changed = Matrix._recompose(parts)._decompose();
    for (const [index, value] of [10, 20, 5, 3, 2.5].entries()) expect(changed[index]).toBeCloseTo(value, 9);
  });
});

describe('Rectangle', () => {
  const box = new Rectangle(0, 0, 10, 10);

  // Boxes that only share an edge don't intersect, and their intersection is all zeros rather than
  // a strip of no width at x = 10.
  it.each([
    ['overlapping', new Rectangle(5, 6, 10, 10), true, [0, 0, 15, 16], [5, 6, 5, 4]],
    ['inside', new Rectangle(2, 3, 4, 5), true, [0, 0, 10, 10], [2, 3, 4, 5]],
    ['touching', new Rectangle(10, 0, 5, 5), false, [0, 0, 15, 10], [0, 0, 0, 0]],
    ['apart', new Rectangle(-20, 0, 5, 5), false, [-20, 0, 30, 10], [0, 0, 0, 0]],
  ])('computes union and intersection with a box that is %s', (_, other, doMeet, union, intersection) => {
    expect(box.intersects(other)).toBe(doMeet);
    expect(other.intersects(box)).toBe(doMeet);
    // Compares the fields in the order of their creation: x, y, width, height. Another enumerable
    // field in `Rectangle` would break this.
    expect(Object.values(box.getUnion(other))).toEqual(union);
    expect(Object.values(box.getIntersection(other))).toEqual(intersection);
  });

  it('contains the points on its edges', () => {
    // Unlike `intersects`, this includes the right and bottom edges.
    expect(box.containsPoint(10, 10)).toBe(true);
    expect(box.containsPoint(10.1, 10)).toBe(false);
  });
});

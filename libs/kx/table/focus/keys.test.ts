/*
 * Checks the movement functions as pure calculations on plain objects, without a DOM. One shape
 * with three rows, a header, a footer and an add row serves as the base, and a test compares
 * either a single returned target or the whole path of repeated steps with what is expected.
 */
import { expect, it } from 'vitest';
import { moveDown, moveSideways, moveToEnd, moveUp, type TableShape, type Target } from './keys.ts';

const shape: TableShape = {
  rowCount: 3,
  hasHeader: true,
  hasFooter: true,
  hasAddRow: true,
  firstColumn: 1,
  lastColumn: 4,
  nextColumn: (from, direction) => Math.max(1, Math.min(4, from + direction)),
};
const row = (index: number): Target => ({ type: 'row', index });
const header = (index: number): Target => ({ type: 'header', index });
const footer = (index: number): Target => ({ type: 'footer', index });

/**
 * The result includes the starting target and ends when a step returns undefined. The limit of 10
 * stops a step that would go round in circles; the longest path here has 6 targets.
 */
function walk(from: Target, step: (from: Target, shape: TableShape) => Target | undefined, tableShape: TableShape) {
  const path: Target[] = [];
  for (let at: Target | undefined = from; at && path.length < 10; at = step(at, tableShape)) path.push(at);
  return path;
}

it('moves from the header to the footer and back', () => {
  const path = [header(1), { type: 'addRow' }, row(0), row(1), row(2), footer(1)];
  expect(walk(header(1), moveDown, shape)).toEqual(path);
  expect(walk(footer(1), moveUp, shape)).toEqual(path.toReversed());
});

it('moves through an empty table without a header', () => {
  // With nothing above the rows, moving up from `noData` gives undefined, so the path ends after
  // two targets.
  const empty = { ...shape, rowCount: 0, hasHeader: false, hasAddRow: false };
  expect(walk(footer(1), moveUp, empty)).toEqual([footer(1), { type: 'noData' }]);
});

it('moves sideways in headers but not in rows, and to the ends in both', () => {
  expect(moveSideways(header(1), 1, shape)).toEqual(header(2));
  expect(moveSideways(row(1), 1, shape)).toBeUndefined();
  expect(moveToEnd(header(2), 'last', shape)).toEqual(header(4));
  expect(moveToEnd(row(1), 'last', shape)).toEqual(row(2));
});

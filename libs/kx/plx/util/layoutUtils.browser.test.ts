/*
 * Docks nodes one after another in a space of 400 by 300 pixels, in both reading directions. Each
 * call shrinks the shared `freeSpace`, so the expected positions depend on the order of the calls.
 */
import { expect, it } from 'vitest';
import { Container, Context, LayoutUtils, Rect, Rectangle } from '../../ids/kxplx-toolkit.ts';

it.each(['ltr', 'rtl'] as const)('places each node at the edge of the remaining space (%s)', (direction) => {
  const host = document.createElement('div');
  const context = new Context(host);
  context.setReadingDirection(direction);
  const freeSpace = new Rectangle(0, 0, 400, 300);
  const dock = (side: string, width: number, height: number, gap: number) => {
    const node = new Container(context);
    LayoutUtils.position(freeSpace, side, node, width, height, gap);
    return [node.getTranslateX(), node.getTranslateY()];
  };
  expect(dock('top', 100, 20, 5)).toEqual([150, 0]);
  // The top node and its gap took 25 pixels, so y is 25 + (275 - 50) / 2 = 137.5.
  expect(dock('start', 30, 50, 8)).toEqual([direction === 'ltr' ? 0 : 370, 137.5]);
  expect(freeSpace).toEqual(new Rectangle(direction === 'ltr' ? 38 : 0, 25, 362, 275));
  // A node without height gets no gap, so the free height stays the same.
  dock('bottom', 100, 0, 5);
  expect(freeSpace.h).toBe(275);
  const title = new Rect(context);
  LayoutUtils.align(freeSpace, 'end', title, 62);
  expect(title.getX()).toBe(direction === 'ltr' ? 338 : 0);
});

/*
 * Checks resize listeners on a new 100 x 50 element per test. The listener records each size as a
 * string, and the tests compare these after a pause, because sizes are reported asynchronously.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DomUtils } from '../../../ids/kxdomutils.ts';

const { addResizeListener, fixResizeListeners, removeResizeListener } = DomUtils;

let element: HTMLElement;
let calls: string[];
const recordSize = (width: number, height: number) => void calls.push(`${width} x ${height}`);
const settle = (milliseconds = 80) => new Promise((resolve) => setTimeout(resolve, milliseconds));

async function resize(width: number): Promise<readonly string[]> {
  calls = [];
  element.style.width = `${width}px`;
  await settle();
  return calls;
}

beforeEach(() => {
  calls = [];
  element = document.createElement('div');
  element.append('text');
  Object.assign(element.style, { width: '100px', height: '50px' });
  document.body.append(element);
});

afterEach(() => {
  removeResizeListener(element, recordSize);
  element.remove();
});

test.each([
  ['sensors', false],
  ['resize observers', true],
])('%s report each pixel by which an element grows or shrinks', async (_, useObserver) => {
  const inside = element.innerHTML;
  addResizeListener(element, recordSize, 0, useObserver);
  // With observers, the initial 100 x 50 is reported during this pause. `resize` then empties
  // `calls`, so it doesn't count.
  await settle();
  for (const width of [101, 100, 300, 20, 21]) expect(await resize(width)).toEqual([`${width} x 50`]);
  removeResizeListener(element, recordSize);
  expect(element.innerHTML).toBe(inside);
  expect(await resize(50)).toEqual([]);
});

test('fixResizeListeners reports a size that changed while the element was hidden', async () => {
  element.style.display = 'none';
  addResizeListener(element, recordSize);
  expect(await resize(120)).toEqual([]);
  element.style.display = '';
  // While hidden, the sensors recorded no size. This check finds 120 x 50 instead of 0 x 0 and
  // reports it.
  fixResizeListeners(document.body);
  await settle();
  expect(calls).toEqual(['120 x 50']);
  expect(await resize(121)).toEqual(['121 x 50']);
});

test('merges changes within the interval', async () => {
  addResizeListener(element, recordSize, 200, true);
  await resize(120);
  // The timer of 200 ms is still running after the pause of 80 ms in `resize`, so 130 replaces the
  // waiting 120.
  element.style.width = '130px';
  await settle(250);
  expect(calls).toEqual(['130 x 50']);
  removeResizeListener(element, recordSize);
});

test.each([0, 10])(
  'an element with "data-kx-resize-notify" fires an event after its listeners are called: interval %d',
  async (interval) => {
    element.setAttribute('data-kx-resize-notify', '');
    element.addEventListener('kx-resize', () => calls.push('event'));
    // The attribute must be set before this call, because the tracker reads it only once, when it
    // is constructed.
    addResizeListener(element, recordSize, interval);
    expect(await resize(120)).toEqual(['120 x 50', 'event']);
  },
);

import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FocusRing } from './focusRing.ts';

let ring: FocusRing;

beforeEach(() => {
  vi.useFakeTimers();
  ring = new FocusRing(() => {}, ['ArrowDown']);
});

afterEach(() => {
  ring.destroy();
  vi.useRealTimers();
});

it('A focus that comes from outside shows the ring, unless a press brought it', () => {
  ring.handlePointerDown();
  ring.handleFocus(false);
  expect(ring.isShown).toBe(false);
  ring.handleKeyDown('a');
  expect(ring.isShown).toBe(false);
  ring.handleKeyDown('ArrowDown');
  expect(ring.isShown).toBe(true);
  ring.handlePointerDown();
  vi.advanceTimersByTime(200);
  ring.handleFocus(true);
  expect(ring.isShown).toBe(false);
  ring.handleFocus(false);
  expect(ring.isShown).toBe(true);
});

it('The ring stays while the focus goes from item to item, and goes with it', () => {
  ring.handleFocus(false);
  ring.handleBlur();
  ring.handleFocus(true);
  vi.advanceTimersByTime(200);
  expect(ring.isShown).toBe(true);
  ring.handleBlur();
  vi.advanceTimersByTime(200);
  expect(ring.isShown).toBe(false);
});

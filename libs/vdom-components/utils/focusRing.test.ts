/*
 * Drives one FocusRing through its event handlers under fake timers, so that the 100 ms windows
 * after a press and after a blur pass only when a test advances the clock.
 */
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

it('the focus ring appears when the focus comes from outside, unless a press caused that', () => {
  ring.handlePointerDown();
  ring.handleFocus(false);
  expect(ring.isShown).toBe(false);
  ring.handleKeyDown('a');
  expect(ring.isShown).toBe(false);
  ring.handleKeyDown('ArrowDown');
  expect(ring.isShown).toBe(true);
  ring.handlePointerDown();
  // 200 ms outlast the press window, so the next focus leaves the ring hidden only because it
  // comes from inside.
  vi.advanceTimersByTime(200);
  ring.handleFocus(true);
  expect(ring.isShown).toBe(false);
  ring.handleFocus(false);
  expect(ring.isShown).toBe(true);
});

it('the focus ring stays while the focus moves between items, and disappears with the focus', () => {
  ring.handleFocus(false);
  ring.handleBlur();
  // Cancels the hiding that the blur has scheduled.
  ring.handleFocus(true);
  vi.advanceTimersByTime(200);
  expect(ring.isShown).toBe(true);
  ring.handleBlur();
  vi.advanceTimersByTime(200);
  expect(ring.isShown).toBe(false);
});

/*
 * Exercises the tooltip manager of a drawing through the one element that it fills, moves and
 * hides. Fake timers decide when a pending tooltip appears, so the tests can look at the element
 * just before and just after the delay. The other tests cover the limits of the viewport and the
 * styles and cleanup of an application's renderer.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Agent } from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing();

beforeEach(() => {
  vi.useFakeTimers();
  // On a touch device the tooltip would skip the delay and use another offset.
  Agent.setTouchDevice(false);
});

afterEach(() => vi.useRealTimers());

const element = () => drawing.context.getTooltipManager().getTooltipElem();
const getPosition = () => [element().style.left, element().style.top];

it('appears after a delay with the latest text, and then follows the pointer immediately', () => {
  const manager = drawing.context.getTooltipManager();
  manager.showTooltip(20, 20, 'One', { borderColor: 'red' });
  vi.advanceTimersByTime(400);
  // The timer keeps running and the first border color stays, because a call during the delay
  // replaces only position and content.
  manager.showTooltip(30, 30, 'Two');
  expect(element().style.visibility).toBe('hidden');
  vi.advanceTimersByTime(100);
  expect([element().textContent, element().className, element().style.borderColor]).toEqual([
    'Two',
    'kx-plx-tooltip',
    'red',
  ]);
  // The top is 30 + 22, the offset below a mouse.
  expect(getPosition()).toEqual(['30px', '52px']);
  manager.showTooltip(40, 40, 'Two', { isTracking: true });
  expect(getPosition()).toEqual(['40px', '62px']);
  manager.hideTooltip();
  expect(element().style.visibility).toBe('hidden');
  manager.showTooltip(40, 40, 'Three');
  drawing.context.hideTooltips();
  vi.advanceTimersByTime(1000);
  expect(element().style.visibility).toBe('hidden');
});

it('stays inside the viewport', () => {
  const wide = document.createElement('div');
  wide.style.width = '3000px';
  drawing.context.getTooltipManager().showDatatip(5000, 5000, wide);
  const { right, bottom, width } = element().getBoundingClientRect();
  const { clientWidth, clientHeight } = document.documentElement;
  // The width is limited to the viewport less 2 * 15 for its buffer and another 2 * 15.
  expect([right, bottom, width]).toEqual([clientWidth - 15, clientHeight - 15, clientWidth - 60]);
});

it("shows content from an application's renderer, and uses its colors only once", () => {
  const manager = drawing.context.getTooltipManager();
  const cleanUp = vi.fn();
  // The renderer returns nothing but fills the element, so the result is `true` and `showDatatip`
  // keeps the children.
  const content = manager.getCustomTooltip(
    ({ parentElement }) => {
      if (!(parentElement instanceof HTMLElement)) return;
      parentElement.style.borderColor = 'blue';
      parentElement.append('Mine');
    },
    { _tooltipTemplateCleanup: cleanUp },
  );
  manager.showDatatip(50, 50, content, 'red');
  expect([element().textContent, element().style.borderColor]).toEqual(['Mine', 'blue']);
  manager.hideTooltip();
  expect(cleanUp).toHaveBeenCalledOnce();
  expect(manager.getCustomTooltip(() => undefined, {})).toBeUndefined();
  manager.showDatatip(50, 50, 'Other', 'red');
  expect(element().style.borderColor).toBe('red');
});

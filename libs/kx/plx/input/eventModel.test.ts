/*
 * Checks with literal data which fields input events carry, how wheel deltas become signed lines,
 * which key codes count as plus or minus, and which handler gets a key first. The browser test
 * sets agent info shared through Agent, so the hook clears it after each test. The chain test is
 * one sequence: every press starts from the state that the steps before it left.
 */
import { afterEach, expect, it } from 'vitest';
import { Agent, EventFactory, KeyboardEvent } from '../../ids/kxplx-toolkit.ts';
import { HandlerChain } from './keyboard/handlerChain.ts';
import { linesOfWheel } from './pointer/wheelSteps.ts';

afterEach(() => Agent.setAgentInfo(undefined));

it('omits empty IDs from events, and normalizes categories and angles', () => {
  const { newDrillEvent, newCategoryHighlightEvent, newSunburstRotationEvent } = EventFactory;
  expect(newDrillEvent(0)).toEqual({ type: 'drill', id: 0 });
  expect(newDrillEvent('')).toEqual({ type: 'drill' });
  const highlight = { type: 'categoryHighlight', _highlightType: 'out', categories: ['East'] };
  expect(newCategoryHighlightEvent('East', false)).toEqual(highlight);
  expect(newCategoryHighlightEvent(undefined, true)).toEqual({ ...highlight, _highlightType: 'over', categories: [] });
  expect([-30, 390].map((angle) => newSunburstRotationEvent(angle, true).startAngle)).toEqual([-30, 30]);
});

it.each([
  [{ wheelDeltaY: 120, deltaY: -100, deltaMode: 0 }, 3],
  [{ deltaY: 45, deltaMode: 0 }, -3],
  [{ deltaY: 3, deltaMode: 1 }, -3],
  [{ deltaY: 1, deltaMode: 2 }, undefined],
  [{ wheelDelta: -120, detail: 0 }, -3],
])('converts wheel events to lines: %j', (properties, lines) => {
  expect(linesOfWheel(properties)).toBe(lines);
});

it.each([
  ['chrome', 187, 189],
  ['firefox', 61, 173],
] as const)('recognizes the plus and minus keys of %s', (browser, plus, minus) => {
  Agent.setAgentInfo({ os: 'linux', browser, browserVersion: 1, engine: 'unknown' });
  // Every code comes without Shift, then with it: indexes 0 and 1 are the plus key, 2 and 3 the
  // minus key, 4 to 7 codes 107 and 109, which match whatever Shift is.
  const pressed = [plus, minus, 107, 109].flatMap((keyCode) =>
    [false, true].map((shiftKey) => ({ keyCode, shiftKey })),
  );
  const { isPlus, isEquals, isMinus, isUnderscore } = KeyboardEvent;
  const matchingKeys = [isPlus, isEquals, isMinus, isUnderscore].map((matches) =>
    pressed.flatMap((key, index) => (matches(key) ? [index] : [])),
  );
  expect(matchingKeys).toEqual([[1, 4, 5], [0], [2, 6, 7], [3]]);
});

it('offers each key first to the handler that handled the last one', () => {
  const chain = new HandlerChain('chart');
  const calls: string[] = [];
  const press = (isBackwards: boolean, handledBy?: string) => {
    calls.length = 0;
    // push returns the new length, always above 0 here, so each offer is logged before the
    // comparison decides whether the key is taken.
    const isHandled = chain.offerKey(isBackwards, (handler) => calls.push(handler) > 0 && handler === handledBy);
    return [...calls, isHandled];
  };
  chain.addAt('legend', 0);
  expect(press(true)).toEqual(['chart', 'legend', false]);
  expect(press(false, 'chart')).toEqual(['legend', 'chart', true]);
  // Chart took the last key, so it comes first now and legend is not asked.
  expect(press(false, 'chart')).toEqual(['chart', true]);
  chain.addAt('title', 0);
  expect(chain.current).toBe('chart');
  chain.setCurrent('title');
  // The order is title, legend, chart: removing the current first handler makes legend current.
  chain.remove('title');
  expect(chain.current).toBe('legend');
  chain.reset();
  expect(press(false)).toEqual(['legend', 'chart', false]);
});

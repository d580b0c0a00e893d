/*
 * Renders word clouds in a real page and checks them through their automation, with clicks that
 * bubble up like those of a user. One test covers which links open, the other covers hidden words,
 * colors, selection and sizes.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Agent } from '../../ids/kxplx-toolkit.ts';
import { TagCloud } from '../../ids/kxtagcloud-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing(300, 150);
let cloud: TagCloud;

beforeEach(() => {
  Agent.setTouchDevice(false);
  cloud = new TagCloud(drawing.context);
  drawing.context.getStage().addChild(cloud);
});

afterEach(() => {
  // Gives window.open its own behavior back, which the link test replaces.
  cloud.destroy();
  vi.restoreAllMocks();
});

it.each([
  ['https://example.com/a', true],
  ['/reports', true],
  ['javascript:alert(1)', false],
  ['data:text/html,hello', false],
  ['sms:123', false],
  ['https://[', false],
])('clicking a word with the URL %s opens it: %s', (url, isFollowed) => {
  // Keeps the test from opening windows and records the addresses.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  cloud.render({ items: [{ label: 'Leak', value: 1, url }] }, 300, 150);
  const word = cloud.getAutomation().getDomElementForSubId('item[0]');
  word?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  // The address is passed on as it was written, so "/reports" isn't expanded.
  expect(open.mock.calls.map(([address]) => address)).toEqual(isFollowed ? [url] : []);
});

it('leaves out hidden words, uses the most specific color, and sizes words by their value', () => {
  const items = [
    { label: 'Hidden', value: 1 },
    { label: 'Plain', value: 1, color: 'red' },
    { label: 'Styled', value: 3, color: 'red', style: 'color: green; font-size: 5px' },
  ];
  cloud.render({ items, hiddenCategories: ['Hidden'], selectionMode: 'single', selection: ['Styled'] }, 300, 150);
  const automation = cloud.getAutomation();
  expect(automation.getItemCount()).toBe(2);
  // Hidden words leave a hole: the remaining ones keep their indexes 1 and 2, although the count
  // is 2.
  expect(automation.getItem(0)).toBeUndefined();
  expect(automation.getItem(1)).toMatchObject({ color: '#ff0000', selected: false });
  expect(automation.getItem(2)).toMatchObject({ color: '#008000', selected: true });
  // The size of 5px in the item's style has no effect.
  expect(automation.getDomElementForSubId('item[2]')?.getAttribute('font-size')).toBe('36');
});

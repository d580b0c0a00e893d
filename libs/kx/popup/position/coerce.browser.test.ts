/*
 * Checks the conversions between the positions that applications write, the complete form with
 * defaults, and the texts for the position engine. Two further tests use real layout: one places
 * an element at a point, the other scrolls, moves and hides a target to see when it counts as
 * clipped.
 */
import { PositionUtils } from 'kxs/kxpopupcore';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, test } from 'vitest';

const { coerceToEngineForm, coerceToKestrix, isAligningPositionClipped } = PositionUtils;

const page = useTestPage();

test('coerceToKestrix adds the defaults of a component to a position', () => {
  const emptyPosition = { my: {}, at: {}, offset: { x: 0, y: 0 } };
  const my = { horizontal: 'end', vertical: 'top' };
  expect(coerceToKestrix(null)).toEqual(emptyPosition);
  // The offset in "end+5" replaces the separate `x` of 3. "top" has none, so `y` comes from "2px".
  expect(coerceToKestrix({ my: 'end+5 top', offset: { x: 3, y: '2px' } })).toEqual({
    ...emptyPosition,
    my,
    offset: { x: 5, y: 2 },
  });
  // The alignment is JSON inside JSON, so it's parsed a second time. The default only adds the
  // missing vertical part.
  expect(
    coerceToKestrix('{"my":"{\\"horizontal\\":\\"end\\"}","collision":"fit"}', { my: { vertical: 'top' } }),
  ).toEqual({
    ...emptyPosition,
    my,
    collision: 'fit',
  });
  // Neither word is valid in its place, so the default stays.
  expect(coerceToKestrix({ at: 'bottom wide' }, { at: { vertical: 'center' } }).at).toEqual({ vertical: 'center' });
});

test.each([
  ['#list', '#list'],
  [window, 'window'],
  [{ x: '3.5px' }, { x: 3.5, y: 0 }],
  [
    { pageX: 4, pageY: 5 },
    { x: 4, y: 5 },
  ],
  [{}, 'window'],
  [Object.assign(document.createElement('i'), { id: 'a.b' }), '#a\\.b'],
])('coerceToKestrix converts the target %s to %o', (of, expected) => {
  expect(coerceToKestrix({ of }, { of: 'window' }).of).toEqual(expected);
});

// The second button can't be found by its ID, so its selector must use another attribute.
test('coerceToKestrix returns a selector that finds the target, even if other elements have the same ID', () => {
  page.host.innerHTML = '<button id="edit">1</button><button id="edit">2</button>';
  for (const button of page.host.children) {
    expect(document.querySelector(String(coerceToKestrix({ of: button }).of))).toBe(button);
  }
});

test('coerceToEngineForm converts positions to texts for the position engine', () => {
  const my = { horizontal: 'left', vertical: 'top' } as const;
  // Offsets are rounded down, so -5.5 becomes -6. A missing direction is written as "center".
  expect(coerceToEngineForm({ my, at: { vertical: 'bottom' }, offset: { x: 10, y: -5.5 }, of: 'window' })).toEqual({
    my: 'left+10 top-6',
    at: 'center bottom',
    of: window,
  });
  expect(coerceToEngineForm({ my, offset: { x: 0, y: 0 }, of: { x: 7, y: 8 } })).toMatchObject({
    my: 'left top',
    of: { pageX: 7, pageY: 8 },
  });
});

// A point has no size, so its "right bottom" is the point itself.
test('position moves a popup exactly to a point of the page', () => {
  page.host.style.position = 'absolute';
  PositionUtils.position(page.host, {
    my: 'left top',
    at: 'right bottom',
    of: new MouseEvent('click', { clientX: 30, clientY: 40 }),
  });
  const { left, top } = page.host.getBoundingClientRect();
  expect([left, top]).toEqual([30, 40]);
});

test('isAligningPositionClipped detects targets that are no longer visible', () => {
  page.host.innerHTML = '<div><p></p><button>A</button><p></p></div>';
  const [list, space, button, last] = ['div', 'p', 'button', 'p:last-child'].map((name) =>
    page.host.querySelector<HTMLElement>(name),
  );
  if (!list || !space || !button || !last) throw new Error('The markup is not complete.');
  Object.assign(list.style, { height: '100px', overflow: 'auto' });
  for (const each of [space, last]) each.style.height = '300px';
  // Measures again on each call, because every step below changes the layout.
  const isClipped = () => {
    const { left, top, width, height } = button.getBoundingClientRect();
    return isAligningPositionClipped({ target: { element: button, left, top, width, height } });
  };
  button.style.position = 'relative';
  // The first paragraph is 300 pixels high and the list shows only 100, so the button starts below
  // the visible part.
  expect(isClipped()).toBe(true);
  list.scrollTop = 300;
  expect(isClipped()).toBe(false);
  // Now the list itself is outside the window, though the button is still scrolled into view
  // within it.
  page.host.style.marginTop = '-500px';
  expect(isClipped()).toBe(true);
  page.host.style.marginTop = '';
  button.hidden = true;
  expect(isClipped()).toBe(true);
  // A fixed element isn't cut off by the list's overflow, so it stays visible even with the list
  // scrolled back to the top.
  Object.assign(button, { hidden: false }).style.position = 'fixed';
  list.scrollTop = 0;
  button.style.top = '0';
  expect([isClipped(), PositionUtils.isWithinViewport(null)]).toEqual([false, false]);
});

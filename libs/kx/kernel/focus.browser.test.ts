/*
 * Runs the focus helpers on real markup, because they depend on what is visible and on
 * `document.activeElement`. The tests share one host element, which is in the page only while a
 * test runs, and each test fills it with its own markup.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { FocusUtils } from '../ids/kxfocusutils.ts';

const host = document.createElement('div');

beforeEach(() => document.body.append(host));
afterEach(() => host.remove());

function focus(selector: string): void {
  const element = host.querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`No element matches ${selector}`);
  element.focus();
}

// In the second case, the Tab key reaches `b` first because of its positive tab index, but the
// helpers sort by position, so the ends are `a` and `c`. In the last case, both ends would be `a`
// and `c`, but each is replaced by the selected option `b`.
test.each([
  ['none', '<p>text</p><button hidden>a</button><a>b</a><b tabindex="-1">c</b>', [undefined, undefined]],
  ['in document order', '<input id="a"><b tabindex="5" id="b">b</b><button id="c">c</button>', ['a', 'c']],
  ['including frames', '<iframe id="a"></iframe><button id="b">b</button><iframe id="c"></iframe>', ['a', 'c']],
  ['excluding hidden frames', '<button id="a">a</button><iframe hidden></iframe>', ['a', 'a']],
  [
    'the selected option of a set',
    ['a', 'b', 'c']
      .map((id) => `<b tabindex="0" class="kx-radio ${id === 'b' ? 'kx-selected' : ''}" id="${id}">x</b>`)
      .join(''),
    ['b', 'b'],
  ],
])('finds the first and last tab stop: %s', (_, markup, expected) => {
  host.innerHTML = markup;
  expect([FocusUtils.getFirstTabStop(host)?.id, FocusUtils.getLastTabStop(host)?.id]).toEqual(expected);
});

// The first tab stop can be the element itself, whereas the last one is searched only among its
// descendants.
test('focuses the element itself if it is a tab stop', () => {
  host.innerHTML = '<b tabindex="0" id="a">a <button id="b">b</button></b>';
  const outer = host.querySelector<HTMLElement>('#a');
  expect(outer && FocusUtils.focusFirstTabStop(outer)).toBe(outer);
  expect(document.activeElement).toBe(outer);
  expect(outer && FocusUtils.getLastTabStop(outer)?.id).toBe('b');
  expect(FocusUtils.containsFocus(host)).toBe(true);
});

// Only the checked `b` is a tab stop of its set, but focus on `c` counts as focus on `b` because
// the names match. So `c` becomes the last active element once `d` is gone.
test('treats radio buttons with the same name as one tab stop', () => {
  host.innerHTML =
    '<button id="a">a</button><input type="radio" name="n" id="b" checked><input type="radio" name="n" id="c">' +
    '<input type="radio" name="other" id="d">';
  const ends = (selector: string) => {
    focus(selector);
    return [FocusUtils.isFirstActiveElement(host), FocusUtils.isLastActiveElement(host)];
  };
  expect(ends('#a')).toEqual([true, false]);
  expect(ends('#c')).toEqual([false, false]);
  host.querySelector('#d')?.remove();
  expect(ends('#c')).toEqual([false, true]);
  host.innerHTML = '';
  expect(FocusUtils.isFirstActiveElement(host)).toBe(false);
});

test('a link is focusable only with an address or a tab index', () => {
  host.innerHTML = '<a>a</a><a href="/">b</a><a tabindex="-1">c</a>';
  expect([...host.children].map((link) => FocusUtils.isFocusable(link))).toEqual([false, true, true]);
});

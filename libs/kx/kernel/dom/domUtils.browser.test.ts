/*
 * Checks the DOM helpers for cleaning markup, validating links, recognizing scroll bars, linking
 * popups, showing focus and converting lengths and scroll positions. The tests share one host
 * element that is attached before each test and emptied afterwards. State outside the host, such
 * as logical parents, window listeners and the document's direction, is reset by the test that
 * sets it.
 */
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { DomUtils } from '../../ids/kxdomutils.ts';
import * as KeyboardFocus from '../../ids/kxkeyboardfocus-utils.ts';

const host = document.createElement('div');

// Elements can only take the focus and have a size while they are in the document.
beforeEach(() => document.body.append(host));

afterEach(() => {
  host.replaceChildren();
  host.remove();
});

function show(markup: string): void {
  host.innerHTML = markup;
}

function find(selector: string): HTMLElement {
  const element = host.querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`No ${selector}`);
  return element;
}

// An element that isn't allowed disappears with its content, as `video` does with `b<i>c</i>`. In
// the third row, `&#10;` becomes a line break within the scheme, which browsers ignore in
// addresses, so the link must lose its `href` but keeps its text.
test.each([
  ['<b class="x" id="y">Bold</b> text<br>', '<b class="x">Bold</b> text<br>'],
  ['<p>a<video>b<i>c</i></video><kx-card>d</kx-card></p>', '<p>a</p>'],
  [
    '<a href="https://example.com">a</a><a href="java&#10;script:alert(1)">b</a>',
    '<a href="https://example.com">a</a><a>b</a>',
  ],
  ['<img src="x:y" onerror="alert(1)"><span onclick="alert(1)">a</span><script>alert(1)</script>', '<span>a</span>'],
])('cleans the message %s to %s', async (markup, expected) => {
  // Parsing an event handler violates the content security policy, even in an inert document.
  const ignoreViolation = (event: Event) => event.stopPropagation();
  window.addEventListener('securitypolicyviolation', ignoreViolation, { capture: true });
  host.append(DomUtils.cleanHtml(markup));
  expect(host.innerHTML).toBe(expected);
  // Violations are reported in a later task, so the listener has to stay until a timer has run.
  await new Promise((resolve) => setTimeout(resolve));
  window.removeEventListener('securitypolicyviolation', ignoreViolation, { capture: true });
});

test('accepts only links to web pages, email addresses and phone numbers', () => {
  for (const address of ['https://example.com/a', '/help', 'mailto:a@b.c', 'tel:+353215550100'])
    DomUtils.validateURL(address);
  for (const address of [
    'javascript:alert(1)',
    ' JAVA\nscript:alert(1)',
    'data:text/html,x',
    'other-app:pay',
    'https://',
  ]) {
    expect(() => DomUtils.validateURL(address), address).toThrow();
  }
});

test.each([
  ['a line that is cut off', 0, false],
  ['a list that scrolls', 15, true],
])('recognizes whether the edge of %s is a scroll bar', (_, bar, expected) => {
  show('<div>Text</div>');
  const element = find('div');
  Object.assign(element.style, { inlineSize: '100px', border: '1px solid', overflow: 'hidden' });
  // The test browser hides its scroll bars.
  Object.defineProperty(element, 'clientWidth', { value: 100 - bar });
  const { right, top } = element.getBoundingClientRect();
  // The point is 8px from the outer edge and thus 7px inside the 1px border. That's within a bar
  // of 15px, but over the content if there is no bar.
  const press = new MouseEvent('mousedown', { clientX: right - 8, clientY: top + 2 });
  element.addEventListener('mousedown', (event) => expect(DomUtils.isChromeEvent(event)).toBe(expected));
  element.dispatchEvent(press);
  // The expectation is in a listener, so without this count the test would pass even if the
  // listener never ran.
  expect.assertions(1);
});

test('a popup belongs to its launcher while it is open', () => {
  show('<div id="drawer"><button></button></div><div id="menu"><i></i></div><div id="hint"><b></b></div>');
  const drawer = find('#drawer');
  const menu = find('#menu');
  const hint = find('#hint');
  DomUtils.setLogicalParent(menu, find('button'));
  // Going up from `b` now leads through the hint, `i`, the menu and the button to the drawer.
  DomUtils.setLogicalParent(hint, find('i'));
  expect(DomUtils.getLogicalChildPopup(drawer)).toBe(menu);
  expect(DomUtils.isLogicalAncestorOrSelf(drawer, find('b'))).toBe(true);
  // Cuts the chain at the menu: the menu still contains `b` logically, but the drawer no longer
  // does.
  DomUtils.setLogicalParent(menu, null);
  expect(DomUtils.getLogicalChildPopup(drawer)).toBeNull();
  expect(DomUtils.isLogicalAncestorOrSelf(drawer, find('b'))).toBe(false);
  expect(DomUtils.isLogicalAncestorOrSelf(menu, find('b'))).toBe(true);
  // Now each popup was opened from inside the other.
  DomUtils.setLogicalParent(menu, find('b'));
  // The logical parents form a circle that doesn't include the drawer, so the search has to stop
  // by itself.
  expect(DomUtils.isLogicalAncestorOrSelf(drawer, find('b'))).toBe(false);
  for (const popup of [menu, hint]) DomUtils.setLogicalParent(popup, null);
});

test('highlights the focus only if it comes from the keyboard', () => {
  show('<button></button>');
  const button = find('button');
  const end = DomUtils.makeFocusable({ element: button, applyHighlight: true });
  const classesAfter = (event: Event) => {
    button.dispatchEvent(event);
    button.focus();
    const { className } = button;
    // If the button kept the focus, the next `focus` call would change nothing and fire no event.
    button.blur();
    return [className, button.className];
  };
  expect(classesAfter(new PointerEvent('pointerdown', { bubbles: true }))).toEqual(['kx-focus', '']);
  expect(classesAfter(new KeyboardEvent('keydown', { bubbles: true }))).toEqual(['kx-focus kx-focus-highlight', '']);
  end();
  expect(classesAfter(new KeyboardEvent('keydown', { bubbles: true }))).toEqual(['', '']);
});

test('removes the controls of a row from the tab order, and restores them', () => {
  show(
    '<a href="#x">a</a><input tabindex="3"><input type="radio" name="r" checked><input type="radio" name="r"><b tabindex="-1"></b>',
  );
  const before = host.innerHTML;
  KeyboardFocus.disableAllFocusableElements(host);
  // The second call must not take the already disabled state for the original one. Otherwise, the
  // `3` of the first input would be lost, and the final comparison would fail.
  KeyboardFocus.disableAllFocusableElements(host);
  expect(KeyboardFocus.getFocusableElementsInNode(host)).toEqual([]);
  // The link and the three inputs count. The `b` doesn't, because it had a `tabindex` of -1 from
  // the start.
  expect(KeyboardFocus.getActionableElementsInNode(host)).toHaveLength(4);
  expect([find('a'), find('b')].map(KeyboardFocus.isActionableElement)).toEqual([true, false]);
  expect(KeyboardFocus.enableAllFocusableElements(host)).toHaveLength(4);
  expect(host.innerHTML).toBe(before);
});

test('converts distances from the start of a row to scroll positions', () => {
  expect(DomUtils.calculateScrollLeft(20)).toBe(20);
  document.documentElement.dir = 'rtl';
  // Runs even if the expectation below fails, so that later tests don't inherit the direction.
  onTestFinished(() => document.documentElement.removeAttribute('dir'));
  // In a right-to-left document, scrolling starts at 0 and goes into negative numbers, so a
  // distance of 20 becomes -20.
  expect([DomUtils.calculateScrollLeft(20), DomUtils.getReadingDirection()]).toEqual([-20, 'rtl']);
});

// Integers are cut off, not rounded: 7.9 gives 7. Lengths without a number give 0 rather than
// `NaN`.
test.each([
  ['12.5px', 12.5, 12],
  [7.9, 7.9, 7],
  ['auto', 0, 0],
  [undefined, 0, 0],
])('converts the length %s to %d', (length, float, int) => {
  expect([DomUtils.getCSSLengthAsFloat(length), DomUtils.getCSSLengthAsInt(length)]).toEqual([float, int]);
});

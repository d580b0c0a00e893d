/*
 * Renders the count chip and the arrow with English texts into an element of the page, then checks
 * what users see and what a mouse press or click causes. `show` has to be awaited, since it loads
 * the texts before it renders.
 */
import { type ComponentChildren, createElement, render } from 'preact';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { RootEnvironmentProvider } from '../environment/index.ts';
import { componentTextsId, loadComponentTexts } from '../translationBundle/index.ts';
import { SelectMultipleArrowIcon, SelectMultipleCountChip } from './index.ts';

let host: HTMLElement;

beforeEach(() => {
  host = document.createElement('div');
  document.body.append(host);
});

// Rendering null unmounts the component before its element goes, so that its cleanup still runs.
afterEach(() => {
  render(null, host);
  host.remove();
});

async function show(component: ComponentChildren): Promise<void> {
  const translations = { [componentTextsId]: await loadComponentTexts('en') };
  render(createElement(RootEnvironmentProvider, { environment: { translations } }, component), host);
}

// 99 is the largest count that is shown in full. For 120 the chip shows "99+", while the label
// keeps the exact number.
it.each([
  [99, undefined, '99', '99 values selected. Show selected values only.'],
  [120, 'Colour', '99+', 'Colour. 120 values selected. Show selected values only.'],
])('the chip shows %i selected values, with the label "%s"', async (count, accessibleLabel, text, label) => {
  const onToggle = vi.fn();
  await show(createElement(SelectMultipleCountChip, { count, accessibleLabel, onToggle }));
  const chip = host.querySelector<HTMLElement>('[role=switch]');
  expect([chip?.textContent, chip?.ariaLabel]).toEqual([text, label]);
  chip?.click();
  expect(onToggle).toHaveBeenCalledExactlyOnceWith({ previousValue: false, value: true });
});

it.each([
  [false, 1],
  [true, 0],
])('a click on the arrow leaves the focus in the field, disabled: %s', async (isDisabled, expectedCalls) => {
  // `click()` sends no mousedown, so the press is dispatched separately. It must be cancelable, or
  // `defaultPrevented` would stay false.
  const onClick = vi.fn();
  await show(createElement(SelectMultipleArrowIcon, { isDisabled, onClick }));
  const arrow = host.querySelector<HTMLElement>('.kx-select-multiple-arrow');
  const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true });
  arrow?.dispatchEvent(press);
  arrow?.click();
  expect([press.defaultPrevented, onClick.mock.calls.length]).toEqual([true, expectedCalls]);
});

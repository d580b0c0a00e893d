/*
 * Types into the PIN input in a browser and checks the focus, the boxes, the button and the
 * emitted PIN. `show` renders a new element in a shared host and waits until its first box has the
 * focus, since the keystrokes that follow go to whatever is focused. The host leaves the page
 * after each test, and the next `show` replaces its content.
 */
import { Context } from 'kxs/kxcontext';
import { BridgedElement } from 'kxs/kxcustomelement';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import './index.ts';

const host = document.createElement('div');
host.dataset.kxBindingProvider = 'none';

afterEach(() => host.remove());

async function show(): Promise<{ element: BridgedElement; boxes: readonly HTMLInputElement[]; pins: unknown[] }> {
  host.innerHTML = `<kx-vkm-pin-input num-of-inputs="4" button-text="Go on"
    invalid-notification-text="Wrong PIN"></kx-vkm-pin-input>`;
  document.body.append(host);
  await Context.getPageContext().getBusyContext().whenReady(5000);
  const [element] = host.children;
  if (!(element instanceof BridgedElement)) throw new Error('The element is not registered');
  const pins: unknown[] = [];
  element.addEventListener('pinCollection', (event) => event instanceof CustomEvent && pins.push(event.detail));
  const boxes = [...element.querySelectorAll('input')];
  // The view model focuses the first box from a timer 10 ms after connecting, so this has to be
  // polled.
  await expect.poll(() => document.activeElement).toBe(boxes[0]);
  return { element, boxes, pins };
}

const findSubmitButton = (element: Element) =>
  element.querySelector<HTMLButtonElement>('.pin-submit-button-container button');

test('moves from box to box while the user types, and the button emits the PIN', async () => {
  const { element, boxes, pins } = await show();
  // The letter and the asterisk are blocked, so 1 and 2 fill boxes 0 and 1.
  await userEvent.keyboard('1a*2');
  expect(document.activeElement).toBe(boxes[2]);
  await userEvent.keyboard('3');
  expect(findSubmitButton(element)?.disabled).toBe(true);
  await userEvent.keyboard('4');
  expect(boxes.map(({ value }) => value).join('')).toBe('1234');
  await userEvent.click(findSubmitButton(element) ?? element);
  expect(pins).toEqual(['1234']);

  boxes[1]?.focus();
  // Box 1 still holds 2, so Backspace only empties it and the focus stays. Then 5 goes there, and
  // 6 replaces the 3 in the next box.
  await userEvent.keyboard('{Backspace}');
  await expect.poll(() => findSubmitButton(element)?.disabled).toBe(true);
  await userEvent.keyboard('56');
  expect(boxes.map(({ value }) => value).join('')).toBe('1564');
  // The first Backspace deletes the 4 in the last box. The second finds that box empty, steps back
  // and clears the 6.
  await userEvent.keyboard('{Backspace}{Backspace}');
  expect(document.activeElement).toBe(boxes[2]);
  expect(boxes.map(({ value }) => value).join('')).toBe('15');
});

test('when the host reports a wrong PIN, the user can type another one at once', async () => {
  const { element, boxes } = await show();
  await userEvent.keyboard('1234');
  element.setProperty('showError', true);
  await expect.poll(() => document.activeElement).toBe(boxes[0]);
  await userEvent.keyboard('56');
  expect(boxes.map(({ value }) => value).join('')).toBe('56');
  await userEvent.keyboard('78');
  await userEvent.click(findSubmitButton(element) ?? element);
  // The error is still on, so submitting has cleared the boxes and 9 lands in the first.
  await userEvent.keyboard('9');
  expect(boxes.map(({ value }) => value).join('')).toBe('9');
  await expect.poll(() => element.querySelector('[role="alert"]')?.textContent).toContain('Wrong PIN');
  element.setProperty('showError', false);
  await expect.poll(() => element.querySelector('[role="alert"]')?.textContent?.trim()).toBe('');
});

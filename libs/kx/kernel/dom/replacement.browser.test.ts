/*
 * Checks what happens to focus and keys when a focused element is removed. The first test does
 * this in real component sets: the focus must go to the next item, which ignores Space at first
 * and accepts it after a pause. The second asks `Replacement` directly, with keys created before
 * and after such a pause.
 */
import 'kxs/kxaccordion';
import 'kxs/kxbutton';
import 'kxs/kxbuttonset';
import 'kxs/kxcheckboxset';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxtoolbar';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Replacement } from './replacement.ts';

const page = useTestPage();

it.each([
  ['kx-toolbar', 'kx-button'],
  ['kx-accordion', 'kx-collapsible'],
  ['kx-buttonset-many', 'kx-option'],
  ['kx-checkboxset', 'kx-option'],
])(
  'a %s keeps the focus when the focused %s is removed, and ignores keys that were meant for it',
  async (set, child) => {
    const children = ['Cork', 'Galway', 'Sligo'].map((town) => `<${child} value="${town}">${town}</${child}>`);
    await page.show(`<${set} aria-label="Towns">${children.join('')}</${set}>`);
    const findFocused = () =>
      document.activeElement?.closest('.kx-button, .kx-choice-item, kx-collapsible')?.textContent?.trim();
    let clickCount = 0;
    const countClick = ({ target }: Event) => {
      // Clicks on wrappers or labels inside an item don't count, so one activation adds one.
      if (target instanceof HTMLElement && target.matches('button, input')) clickCount++;
    };
    page.host.addEventListener('click', countClick, { capture: true });
    await userEvent.tab();
    page.find(child).remove();
    await expect.poll(findFocused).toBe('Galway');
    await userEvent.keyboard(' ');
    expect(clickCount).toBe(0);
    await new Promise((resolve) => setTimeout(resolve, 450));
    await userEvent.keyboard(' ');
    expect(clickCount).toBe(1);
    // Only Galway and Sligo are left, so this removes Sligo, which doesn't have the focus. The
    // focus must then stay put.
    page.find(child, 1).remove();
    await page.settle();
    expect(findFocused()).toBe('Galway');
  },
);

it('knows keys that were meant for a removed row, even if a busy page handles them later', async () => {
  await page.show('<p>Galway</p>');
  const replacement = new Replacement();
  replacement.note();
  const key = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true });
  await new Promise((resolve) => setTimeout(resolve, 450));
  const lateKey = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true });
  const answers: boolean[] = [];
  page.find('p').addEventListener('keydown', () => answers.push(replacement.isUnexpected));
  // Both keys are dispatched together after the wait, so only their creation times can explain the
  // different answers.
  for (const event of [key, lateKey]) page.find('p').dispatchEvent(event);
  expect(answers).toEqual([true, false]);
});

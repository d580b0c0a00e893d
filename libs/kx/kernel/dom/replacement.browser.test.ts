import 'kxs/kxaccordion';
import 'kxs/kxbutton';
import 'kxs/kxbuttonset';
import 'kxs/kxcheckboxset';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxtoolbar';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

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
    page.find(child, 1).remove();
    await page.settle();
    expect(findFocused()).toBe('Galway');
  },
);

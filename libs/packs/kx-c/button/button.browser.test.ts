/*
 * Tests the button element in a page: its events and focus, then its accessible name and width.
 */
import 'kx-c/button';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';

const page = useTestPage();

it('a button fires an event for each press unless it is disabled', async () => {
  const button = await page.show('<kx-c-button label="Save"></kx-c-button>');
  let presses = 0;
  page.host.addEventListener('kxAction', () => (presses += 1));
  button.focus();
  expect(document.activeElement).toBe(page.find('button'));
  page.find('button').click();
  await page.settle();
  button.disabled = true;
  await page.settle();
  // This click follows the disabling, so the count must stay at 1.
  page.find('button').click();
  await page.settle();
  expect(presses).toBe(1);
});

it('a button keeps its accessible name if it shows only icons, and has the specified width', async () => {
  // The text "lost" belongs to no declared slot and must not appear. The hidden label must become
  // the accessible name.
  const markup = `<kx-c-button label="Add" display="icons" width="120"><i slot="startIcon">+</i>lost</kx-c-button>`;
  const button = await page.show(markup);
  expect([page.find('button').textContent, page.find('button').ariaLabel]).toEqual(['+', 'Add']);
  expect(button.style.width).toBe('120px');
  button.setAttribute('aria-label', 'Add a visit');
  // From here on, the aria-label wins over the label, and the bottom edge wins over the width of
  // 120.
  button.edge = 'bottom';
  await page.settle();
  expect([page.find('button').ariaLabel, button.style.width]).toEqual(['Add a visit', '100%']);
});

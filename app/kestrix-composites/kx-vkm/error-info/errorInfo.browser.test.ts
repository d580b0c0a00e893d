/*
 * Renders the panel in a browser and reads its text with whitespace collapsed, to check the table
 * of texts, later changes of properties, slotted content and the retry event.
 */
import { expect, it } from 'vitest';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { panelsByType } from './panels.ts';
import './index.ts';

const { show } = useElementPage();

const textOf = (element: Element) => element.textContent.replace(/\s+/g, ' ').trim();

it('has texts for every type', async () => {
  // Runs over the table itself, so a new type is checked without a change here. Text that still
  // contains a translation key or an unfilled {0} fails.
  for (const type of panelsByType.keys()) {
    const text = textOf(await show('kx-vkm-error-info', { type }));
    expect(text, type).toMatch(/\w\.$/);
    expect(text, type).not.toMatch(/errorMessages|notifyPicker|\{0\}/);
  }
});

it('updates with its properties, and shows nothing for a state that is not an error', async () => {
  const panel = await show('kx-vkm-error-info', { type: 'norecentresults', objectLabelSingular: 'Account' });
  expect(textOf(panel)).toMatch(/^No Account opened recently/);
  Object.assign(panel, { type: 'notifypickerlistnoresults', action: 'Text' });
  // The text follows a property change with a delay, hence the polling.
  await expect.poll(() => textOf(panel)).toMatch(/^“Text” isn’t available/);
  panel.type = 'loading';
  await expect.poll(() => textOf(panel)).toBe('');
});

it("shows a screen's own message and button", async () => {
  // Only the message is replaced. The title still comes from the table, and the button, which has
  // no slot name, follows the message.
  const innerHTML = '<span slot="message">Too late.</span> <button>Again</button>';
  const panel = await show('kx-vkm-error-info', { type: 'error', innerHTML });
  expect(textOf(panel)).toBe('Something went wrong Too late. Again');
});

it('emits "tryAgain" when the user tries again', async () => {
  const events = collectEvents(await show('kx-vkm-error-info', { type: 'error', canRetry: true }), 'tryAgain');
  await press('Try again');
  expect(events).toEqual([['tryAgain', null]]);
});

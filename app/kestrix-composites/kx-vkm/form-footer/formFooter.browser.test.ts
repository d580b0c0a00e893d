/*
 * Renders the footer in a browser page with observable values. Its button must appear once the
 * action has a label, and stay silent while the action is busy.
 */
import { observable } from 'kxs/kxobservable';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import './index.ts';

const { show } = useElementPage();

it('offers the labeled action of the page, but not while it is in progress', async () => {
  const [label, busy] = [observable(''), observable(false)];
  const footer = await show('kx-vkm-form-footer', { props: { secondaryAction: { icon: 'plus', label, busy } } });
  const events = collectEvents(footer, 'secondaryAction');
  expect(footer.textContent?.trim()).toBe('');
  label.value = 'Save';
  await press('Save');
  busy.value = true;
  const button = page.getByRole('button', { name: 'Save' });
  await expect.element(button).toBeDisabled();
  // Dispatches the click by script, since a disabled button gets none from the user. The list must
  // still hold just the first event.
  button.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(events).toEqual([['secondaryAction', null]]);
});

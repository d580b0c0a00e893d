/*
 * Checks in a browser that the back button emits one event for a press and follows later changes
 * of `displayMode`.
 */
import { expect, it } from 'vitest';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import './index.ts';

const { show } = useElementPage();

it('emits an event when it is pressed, and is dark only in dark mode', async () => {
  const back = await show('kx-vkm-primary-action', { icon: 'chevron_left', displayMode: 'dark' });
  const events = collectEvents(back, 'primaryHeaderAction');
  expect(back.querySelector('#back-action.primary-action-dark')?.textContent.trim()).toBe('chevron_left');
  // Set after the first rendering, so the dark class must go away by an update.
  back.displayMode = 'light';
  await press('Back');
  expect([events.length, back.querySelector('.primary-action-dark')]).toEqual([1, null]);
});

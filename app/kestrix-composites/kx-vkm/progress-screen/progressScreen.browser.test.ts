/*
 * Checks that later property changes reach the progress bar and that repeated presses of Cancel
 * each emit an event.
 */
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import './index.ts';

const { show } = useElementPage();

it('shows the current step, and emits an event each time the user presses Cancel', async () => {
  const screen = await show('kx-vkm-progress-screen', { progressMessage: 'Reading' });
  const events = collectEvents(screen, 'cancelAction');
  // The message also serves as the accessible name of the bar, so finding the bar by "Sending"
  // proves the update.
  Object.assign(screen, { progressMessage: 'Sending', progressValue: 40 });
  await expect.element(page.getByRole('progressbar', { name: 'Sending' })).toHaveAttribute('aria-valuenow', '40');
  await press('Cancel');
  await press('Cancel');
  expect(events).toHaveLength(2);
});

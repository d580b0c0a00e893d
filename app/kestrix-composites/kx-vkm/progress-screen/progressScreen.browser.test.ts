import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { hear, press, usePackPage } from '../packPage.testing.ts';
import './index.ts';

const { show } = usePackPage();

it('follows its step, and asks to cancel on every press', async () => {
  const screen = await show('kx-vkm-progress-screen', { progressMessage: 'Reading' });
  const heard = hear(screen, 'cancelAction');
  Object.assign(screen, { progressMessage: 'Sending', progressValue: 40 });
  await expect.element(page.getByRole('progressbar', { name: 'Sending' })).toHaveAttribute('aria-valuenow', '40');
  await press('Cancel');
  await press('Cancel');
  expect(heard).toHaveLength(2);
});

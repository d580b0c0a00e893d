import { expect, it } from 'vitest';
import { hear, press, usePackPage } from '../packPage.testing.ts';
import './index.ts';

const { show } = usePackPage();

it('leads back, and is dark only while it is told so', async () => {
  const back = await show('kx-vkm-primary-action', { icon: 'chevron_left', displayMode: 'dark' });
  const heard = hear(back, 'primaryHeaderAction');
  expect(back.querySelector('#back-action.primary-action-dark')?.textContent.trim()).toBe('chevron_left');
  back.displayMode = 'light';
  await press('Back');
  expect([heard.length, back.querySelector('.primary-action-dark')]).toEqual([1, null]);
});

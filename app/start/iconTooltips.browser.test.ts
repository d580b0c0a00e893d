/*
 * Hovers over a button and compares its title, which the listener sets if the icon's text is the
 * button's whole text.
 */
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { showIconTooltips } from './iconTooltips.ts';

const app = useOfflineApp();

it.each([
  ['names a button that only has an icon', '<span class="vkm-icon">edit</span>', 'Edit'],
  ['adds no tooltip to a button with text', '<span class="vkm-icon">edit</span> Change', ''],
])('%s', async (_, content, tooltip) => {
  showIconTooltips(app.runtime);
  const button = Object.assign(document.createElement('button'), { innerHTML: content, ariaLabel: 'Edit' });
  document.body.append(button);
  await userEvent.hover(button);
  // Read before the removal and compared after it, so a failing row leaves no button behind.
  const { title } = button;
  button.remove();
  expect(title).toBe(tooltip);
});

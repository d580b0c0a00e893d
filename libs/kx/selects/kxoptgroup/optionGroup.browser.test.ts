/*
 * Checks that an option group passes itself to its custom renderer after a property change, and
 * adds no child elements itself.
 */
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import 'kxs/kxoptgroup';

const page = useTestPage();

it('an option group calls its renderer whenever its properties change', async () => {
  const group = await page.show('<kx-optgroup label="Open"></kx-optgroup>', {});
  const renderCalls: unknown[] = [];
  group.customOptgroupRenderer = (element) => renderCalls.push([element, group.label, group.disabled]);
  await page.settle();
  group.disabled = true;
  await page.settle();
  // Only the last call counts, so additional earlier calls don't matter.
  expect(renderCalls.at(-1)).toEqual([group, 'Open', true]);
  expect(group.childElementCount).toBe(0);
});

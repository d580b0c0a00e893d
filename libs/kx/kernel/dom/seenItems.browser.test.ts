/*
 * Checks in a browser that a remembered place outlives its removed item for presses made in time,
 * but not for later ones.
 */
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { SeenItems } from './seenItems.ts';

const page = useTestPage();

it('finds the item that was there when the user pressed, even if a busy page handles the press later', async () => {
  await page.show('<p>Cork</p>');
  // Otherwise, the change could count as caused by the last click in another file's tests.
  await page.look();
  const item = page.find('p');
  const { left: clientX, top: clientY } = item.getBoundingClientRect();
  const seenItems = new SeenItems(() => [['Cork', item]]);
  seenItems.remember();
  item.remove();
  // Its timestamp is taken here, before the polling, so it still precedes the end of the
  // remembered view when `at` gets it.
  const press = new PointerEvent('pointerdown', { clientX, clientY });
  const findNow = () => seenItems.at(new PointerEvent('pointerdown', { clientX, clientY }));
  await expect.poll(findNow, { interval: 20 }).toBeUndefined();
  expect(seenItems.at(press)?.key).toBe('Cork');
});

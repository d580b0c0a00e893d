import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { clickPressedItem } from './clickPressedItem.ts';

const page = useTestPage();

it('listens to the window only during a press, so that removed lists can leave the memory', async () => {
  await page.show('<ul><li>Cork</li></ul>');
  const list = page.find('ul');
  const listen = vi.spyOn(window, 'addEventListener');
  const items = { findKey: () => 1, findElement: () => page.find('li') };
  clickPressedItem(list, items, new AbortController().signal);
  expect(listen).not.toHaveBeenCalled();
  await userEvent.click(page.find('li'));
  const signals = listen.mock.calls.map(([, , options]) => typeof options === 'object' && options.signal?.aborted);
  expect([signals.length > 0, signals.every(Boolean)]).toEqual([true, true]);
  listen.mockRestore();
});

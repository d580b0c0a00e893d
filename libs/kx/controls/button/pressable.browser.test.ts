/*
 * Checks that `setup` lets Enter click a plain `div`, once for a press and its release, and that
 * the returned function ends this.
 */
import { setup } from 'kxs/kxnocompbutton';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

it('clicks an element when Enter is released, if the key was also pressed there', async () => {
  const element = await page.show('<div tabindex="0">Call</div>');
  const click = vi.fn();
  element.addEventListener('click', click);
  const end = setup(element);
  element.focus();
  await userEvent.keyboard('{Enter>}');
  expect([click.mock.calls.length, element.classList.contains('kx-active')]).toEqual([0, true]);
  await userEvent.keyboard('{/Enter}');
  expect([click.mock.calls.length, element.classList.contains('kx-active')]).toEqual([1, false]);
  // No `keydown` came before this release, so the count must stay at 1.
  element.dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter' }));
  end();
  await userEvent.keyboard('{Enter}');
  expect(click).toHaveBeenCalledOnce();
});

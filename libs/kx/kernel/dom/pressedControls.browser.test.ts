import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import './pressedControls.ts';

const page = useTestPage();

const changes = {
  'nothing changes': () => {},
  'it moves': () => page.find('p').remove(),
  'another control takes its place': () => page.find('label').before(document.createElement('button')),
};

it.each(Object.entries(changes))('clicks the pressed control once if %s before the release', async (_name, change) => {
  await page.show('<p>Mallow</p><label><input type="checkbox"> Main address</label><button>Save</button>');
  const targets: unknown[] = [];
  page.host.addEventListener('click', ({ target }) => targets.push(target), { once: true });
  const input = page.find('input');
  input.addEventListener('pointerdown', () => setTimeout(change, 30), { once: true });
  await userEvent.click(input, { delay: 150 });
  await expect.poll(() => [input.checked, targets]).toEqual([true, [input]]);
});

it('clicks nothing if the pressed control is hidden before the release', async () => {
  await page.show('<p>Mallow</p><button>Save</button>');
  const button = page.find('button');
  let count = 0;
  button.addEventListener('click', () => count++);
  button.addEventListener('pointerdown', () => setTimeout(() => button.setAttribute('hidden', ''), 30));
  await userEvent.click(button, { delay: 150 });
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(count).toBe(0);
});

/*
 * Checks that a click reaches the control on which the press began, even if the layout changes
 * before the release. Importing `pressedControls.ts` installs the handling for the whole document,
 * so most tests only build markup, press, change the page in mid-press and compare what was
 * clicked. Two cases also call `clickPressedItem` themselves, to see how a row or a list works
 * together with it.
 */
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { tap } from '../../testing/tap.testing.ts';
import { clickPressedItem } from './clickPressedItem.ts';
import './pressedControls.ts';

const page = useTestPage();

/**
 * Each change runs while the button is held down. Removing the paragraph moves the label up, and
 * the new button pushes it away.
 */
const changes = {
  'nothing changes': () => {},
  'it moves': () => page.find('p').remove(),
  'another control takes its place': () => page.find('label').before(document.createElement('button')),
  // The browser reports no click then.
  'it is inserted again': () => page.find('p').after(page.find('label')),
};

it.each<[string, boolean, () => void, readonly string[]]>([
  ['clicks the tapped control if another one takes its place', false, () => page.find('p').remove(), ['Save']],
  ['clicks the tapped control in a row if another one takes its place', true, () => page.find('p').remove(), ['Save']],
  ['clicks nothing if the tapped control is removed', false, () => page.find('button').remove(), []],
])('%s', async (_title, isInRow, change, expected) => {
  await page.show('<p>Mallow</p><button>Save</button><br><button>Delete</button>');
  // With equal heights, removing the paragraph moves Delete to about where Save was: Save goes
  // from 40 to 0 pixels, Delete from 80 to 40.
  for (const each of page.host.querySelectorAll<HTMLElement>('p, button'))
    Object.assign(each.style, { blockSize: '40px', margin: '0' });
  const ended = new AbortController();
  // Everything in the host counts as one row, yet the click must still arrive at the button and
  // not at the row.
  const row = { findKey: () => 1, findElement: () => page.host };
  if (isInRow) clickPressedItem(page.host, row, ended.signal);
  const clicked: unknown[] = [];
  const listener = ({ target }: Event) => clicked.push(target instanceof Element && target.textContent);
  page.host.addEventListener('click', listener, { signal: ended.signal });
  await tap(page.find('button'), change);
  // An empty list would match at once, so a late or second click needs time to show up.
  await new Promise((resolve) => setTimeout(resolve, 100));
  ended.abort();
  expect(clicked).toEqual(expected);
});

it('clicks nothing below an open list that closes during a tap', async () => {
  await page.show('<button>Save</button><ul><li>Cork</li></ul>');
  const [list, option, button] = [page.find('ul'), page.find('li'), page.find('button')];
  const { left, top } = button.getBoundingClientRect();
  // Puts the option exactly over the button, which is then under the finger once the list is gone.
  list.style.cssText = `position: fixed; margin: 0; padding: 0; left: ${left}px; top: ${top}px`;
  const clicked: unknown[] = [];
  button.addEventListener('click', ({ target }) => clicked.push(target));
  const closed = new AbortController();
  const findKey = (target: EventTarget | null) => (target === option ? 1 : undefined);
  clickPressedItem(list, { findKey, findElement: () => (list.isConnected ? option : undefined) }, closed.signal);
  await tap(option, () => {
    closed.abort();
    list.remove();
  });
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(clicked).toEqual([]);
});

// The second input starts checked. Checkboxes are independent, so both end up checked, but radio
// buttons share the name `a`, so choosing the first clears the second.
it.each([
  ['checkbox', [true, true]],
  ['radio', [true, false]],
])('chooses only the tapped %s, even if another one takes its place', async (type, expected) => {
  await page.show(`<p>Mallow</p><input name="a" type="${type}"><br><input name="a" type="${type}" checked>`);
  const choices = [...page.host.querySelectorAll('input')];
  for (const each of page.host.querySelectorAll<HTMLElement>('p, input'))
    Object.assign(each.style, { blockSize: '40px', margin: '0' });
  const states: unknown[] = [];
  const listener = () => states.push(choices.map(({ checked }) => checked));
  page.host.addEventListener('change', listener);
  await tap(page.find('input'), () => page.find('p').remove());
  await expect.poll(() => states).toEqual([expected]);
  page.host.removeEventListener('change', listener);
  await expect.poll(() => choices.map(({ checked }) => checked)).toEqual(expected);
});

it.each(Object.entries(changes))(
  'clicks the pressed control exactly once if %s before the release',
  async (_name, change) => {
    await page.show('<p>Mallow</p><label><input type="checkbox"> Main address</label><button>Save</button>');
    const targets: unknown[] = [];
    page.host.addEventListener('click', ({ target }) => targets.push(target), { once: true });
    const input = page.find('input');
    // The change comes 30 ms into a press of 150 ms, so well before the release.
    input.addEventListener('pointerdown', () => setTimeout(change, 30), { once: true });
    await userEvent.click(input, { delay: 150 });
    // A second click would uncheck the box again. A click on the label would also check it, but
    // with the label as the first target.
    await expect.poll(() => [input.checked, targets]).toEqual([true, [input]]);
  },
);

it('clicks nothing if the pressed control is hidden before the release', async () => {
  await page.show('<p>Mallow</p><button>Save</button>');
  const button = page.find('button');
  let count = 0;
  button.addEventListener('click', () => count++);
  // A hidden button stays in the document but fails `checkVisibility()`, so `findElement` returns
  // nothing to click.
  button.addEventListener('pointerdown', () => setTimeout(() => button.setAttribute('hidden', ''), 30));
  await userEvent.click(button, { delay: 150 });
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(count).toBe(0);
});

/*
 * Drives pull-to-refresh in a real browser, with synthetic touches and with the keyboard. Before
 * each test a new list gets the control and a mocked refresh function. Listeners on the list
 * record what the live region said and whether the page was ready when `release` and `complete`
 * fired, and the tests compare that shared record with the panel's height.
 */
import { Context } from 'kxs/kxcontext';
import { PullToRefresh } from 'kxs/kxpulltorefresh';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const refresh = vi.fn<() => Promise<void>>();
const steps: string[] = [];
let list: HTMLElement;

beforeEach(() => {
  steps.length = 0;
  refresh.mockReset().mockResolvedValue();
  page.host.innerHTML = '<div><p>Visits</p></div>';
  list = page.find('main > div');
  for (const type of ['release', 'complete']) {
    // Both values are read while the event is being dispatched, because they are reset once the
    // panel has closed.
    list.addEventListener(type, () => steps.push(`${type} ${page.find('[aria-live]').textContent} ${isReady()}`));
  }
  // The panel opens by half the finger's distance, so a threshold of 40 px takes a pull of 80 px.
  PullToRefresh.attach(list, refresh, { threshold: 40, secondaryText: 'Never seen' });
});

afterEach(() => PullToRefresh.detach(list));

const panel = () => page.find('.kx-pulltorefresh-content');
const isReady = () => Context.getPageContext().getBusyContext().isReady();

function pull(...fingerPositions: readonly (readonly [x: number, y: number])[]): void {
  const dispatch = (type: string, clientX: number, clientY: number) => {
    const touch = new Touch({ identifier: 1, target: list, clientX, clientY });
    const touches = type === 'touchend' ? [] : [touch];
    list.dispatchEvent(new TouchEvent(type, { touches, changedTouches: [touch], bubbles: true, cancelable: true }));
  };
  dispatch('touchstart', 0, 0);
  for (const [x, y] of fingerPositions) dispatch('touchmove', x, y);
  // The position doesn't matter here: the release is judged by the height that the panel has
  // reached.
  dispatch('touchend', 0, 0);
}

it('PullToRefresh refreshes when the user has pulled far enough, and stays busy until the panel has closed', async () => {
  let finish = () => {};
  refresh.mockReturnValue(new Promise((resolve) => (finish = resolve)));
  // The first move opens the panel by 15 px and the second by 100 px, which is past the threshold
  // of 40 px.
  pull([0, 30], [0, 200]);
  expect(refresh).toHaveBeenCalledOnce();
  expect(panel().textContent).toBe('');
  finish();
  await page.settle();
  expect([steps, panel().offsetHeight]).toEqual([['release  false', 'complete Refreshed false'], 0]);
  expect(page.find('[aria-live]').textContent).toBe('');
});

// A pull of 30 px gives 15 px of the required 40. In the other two cases the first move settles
// the direction, so the 200 px down that follow must be ignored.
it.each([
  ['not far enough', [[0, 30]]],
  [
    'to a side',
    [
      [50, 30],
      [0, 200],
    ],
  ],
  [
    'up',
    [
      [0, -30],
      [0, 200],
    ],
  ],
] as const)('PullToRefresh does not refresh when the finger moves %s', async (_way, moves) => {
  pull(...moves);
  await expect.poll(() => panel().offsetHeight).toBe(0);
  expect(refresh).not.toHaveBeenCalled();
});

it('PullToRefresh can be used with the keyboard, and closes its panel silently if refreshing fails', async () => {
  refresh.mockRejectedValue(new Error('offline'));
  await userEvent.tab();
  expect(document.activeElement?.textContent).toBe('Refresh');
  await userEvent.keyboard('{Enter}');
  await page.settle();
  expect([refresh.mock.calls.length, steps, panel().offsetHeight]).toEqual([1, ['release  false'], 0]);
});

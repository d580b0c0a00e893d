/*
 * Tests the sales bars element through the DOM, where importing the element module is enough to
 * register the tag. One test adds and removes many elements and compares nodes, listeners and
 * animation frames with the state before. The other redraws one element repeatedly and counts the
 * drawings that the application supplied. Both rely on spies, which are restored after each test.
 */
import './element.ts';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, expect, it, vi } from 'vitest';

const page = useTestPage();
const items = [
  { id: 'Proposal', region: 'East', amount: 396 },
  { id: 'Won', region: 'South', amount: 301 },
];

afterEach(() => {
  vi.restoreAllMocks();
});

/** Returns a function that counts the remaining listeners on window, document and body, which outlive all elements. */
function watchListeners(): () => number {
  const targets = [window, document, document.body].flatMap((target) => {
    // The spy still calls the real method, so listeners work as usual while they are recorded.
    const { calls } = vi.spyOn(target, 'addEventListener').mock;
    const removed = vi.spyOn(target, 'removeEventListener').mock.calls;
    return [{ calls, removed }];
  });
  return () =>
    targets.flatMap(({ calls, removed }) =>
      calls.filter(([type, listener, options]) => {
        // A `once` listener counts as ended even if it hasn't run yet.
        const isEnded = typeof options === 'object' && (options.once || options.signal?.aborted);
        return (
          !isEnded &&
          !removed.some(([removedType, removedListener]) => removedType === type && removedListener === listener)
        );
      }),
    ).length;
}

it('leaves no elements or listeners behind, even if it is removed during its animation', async () => {
  const countListeners = watchListeners();
  const countNodes = () => document.querySelectorAll('*').length;
  const nodes = countNodes();
  for (let at = 0; at < 200; at++) {
    const bars = Object.assign(document.createElement('kx-dev-sales-bars'), { items, selectionMode: 'multiple' });
    page.host.append(bars);
    // Checking every millisecond lets the removal follow soon after the bars appear, while they
    // can still be animating.
    await vi.waitFor(() => expect(bars.querySelectorAll('rect').length).toBeGreaterThan(1), { interval: 1 });
    for (const type of ['mouseover', 'mousemove', 'click']) {
      bars.querySelector('rect')?.dispatchEvent(new MouseEvent(type, { bubbles: true }));
    }
    bars.remove();
  }
  await page.settle();
  expect([countNodes(), countListeners()]).toEqual([nodes, 0]);
  const frames = vi.spyOn(window, 'requestAnimationFrame');
  // Two equal counts 30 milliseconds apart mean that no loop is still requesting frames. Until
  // then, `waitFor` tries again.
  await vi.waitFor(async () => {
    const { length } = frames.mock.calls;
    await new Promise((resolve) => setTimeout(resolve, 30));
    expect(frames.mock.calls.length).toBe(length);
  });
});

it("shows an application's drawing on a bar only once, however often the bars are redrawn", async () => {
  const badge = vi.fn(({ data }: Readonly<Record<string, unknown>>) =>
    Object(data).id === 'Won' ? { insert: document.createElementNS('http://www.w3.org/2000/svg', 'circle') } : {},
  );
  const bars = await page.show('<kx-dev-sales-bars></kx-dev-sales-bars>', { items, badge });
  for (let at = 0; at < 10; at++) {
    // Clears earlier calls, so the expected two calls, one for each item, belong to this redraw.
    badge.mockClear();
    // A copy makes the value a different array with the same items.
    bars.items = [...items];
    await vi.waitFor(() => expect(badge).toHaveBeenCalledTimes(2), { interval: 1 });
  }
  await page.settle();
  // The badge function returns a circle for one of the two items, so a second circle would be a
  // leftover.
  expect(bars.querySelectorAll('circle').length).toBe(1);
});

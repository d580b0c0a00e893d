import { cdp } from 'vitest/browser';

/** Converts a place in the window to one in the page of the test runner, which may scale its frame. */
function toRunner(x: number, y: number) {
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth);
  const scale = frame.width / innerWidth;
  return { x: frame.x + x * scale, y: frame.y + y * scale };
}

/** Clicks at a place in the window. Unlike `userEvent`, it doesn't wait until an element there has stopped moving. */
export async function clickAt(x: number, y: number, clickCount = 1, button: 'left' | 'right' = 'left'): Promise<void> {
  const place = { ...toRunner(x, y), button, clickCount } as const;
  for (const type of ['mousePressed', 'mouseReleased'] as const)
    await cdp().send('Input.dispatchMouseEvent', { type, ...place });
}

/** Like `clickAt`, but with a finger. */
export async function tapAt(x: number, y: number): Promise<void> {
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [toRunner(x, y)] });
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

import { cdp } from 'vitest/browser';

/** Clicks at a place in the window. Unlike `userEvent`, it doesn't wait until an element there has stopped moving. */
export async function clickAt(x: number, y: number, clickCount = 1): Promise<void> {
  // The tests run in a frame, which may be scaled.
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth);
  const scale = frame.width / innerWidth;
  const place = { x: frame.x + x * scale, y: frame.y + y * scale, button: 'left', clickCount } as const;
  for (const type of ['mousePressed', 'mouseReleased'] as const)
    await cdp().send('Input.dispatchMouseEvent', { type, ...place });
}

import type {} from '@vitest/browser-playwright';
import { cdp } from 'vitest/browser';

/** Taps an element or a place in the window with a real finger, and changes the page before it's lifted. */
export async function tap(
  target: Element | { readonly x: number; readonly y: number },
  change = () => {},
): Promise<void> {
  const { left, top, width, height } =
    target instanceof Element ? target.getBoundingClientRect() : new DOMRect(target.x, target.y);
  const frame = frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth, innerHeight);
  const scale = frame.width / innerWidth;
  const point = { x: frame.x + (left + width / 2) * scale, y: frame.y + (top + height / 2) * scale };
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [point] });
  change();
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ ...point, x: point.x + 1 }] });
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

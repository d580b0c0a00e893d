/*
 * Checks the click that `clickMovedControls` sends, by pressing a checkbox's label and releasing
 * over `main`, with or without the paragraph above it removed in between.
 */
import { afterEach, expect, it } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { clickMovedControls } from './movedControls.ts';

const app = useOfflineApp();
const host = document.createElement('main');

afterEach(() => host.remove());

it.each([
  ['a tap', 'moves', true],
  ['nothing', 'stays where it is', false],
])('sends %s to a control that %s before the release', async (_, movement, expected) => {
  host.innerHTML = '<p>Mallow</p><label><input type="checkbox"> Main address</label>';
  document.body.append(host);
  clickMovedControls(app.runtime);
  const send = (target: Element | null, type: string) =>
    target?.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX: 20, clientY: 110 }));
  send(host.querySelector('label'), 'pointerdown');
  if (movement === 'moves') host.querySelector('p')?.remove();
  // Has the same coordinates as the press, so the distance is 0 and within the tolerance.
  send(host, 'mouseup');
  // The click comes from a timer set on `mouseup`.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(host.querySelector('input')?.checked).toBe(expected);
});

/*
 * Checks with synthetic touch events that a short press leaves the click alone, while a long press
 * calls the callback and swallows one click.
 */
import { expect, it, vi } from 'vitest';
import { onLongPress } from './longPress.ts';

it('reports a long press, and suppresses the click when the finger is lifted', async () => {
  const box = document.createElement('input');
  box.type = 'checkbox';
  document.body.append(box);
  const ended = new AbortController();
  const onEvent = vi.fn();
  onLongPress(box, onEvent, ended.signal);
  const touch = (type: string) =>
    box.dispatchEvent(new PointerEvent(type, { pointerType: 'touch', isPrimary: true, bubbles: true }));
  touch('pointerdown');
  touch('pointerup');
  box.click();
  expect([onEvent.mock.calls.length, box.checked]).toEqual([0, true]);
  touch('pointerdown');
  // Waits in real time, since the press has to last until the recognizer reports it.
  await vi.waitUntil(() => onEvent.mock.calls.length > 0, { timeout: 3000 });
  touch('pointerup');
  box.click();
  expect(box.checked).toBe(true);
  // Only one click is swallowed, so this one unchecks the box.
  box.click();
  expect(box.checked).toBe(false);
  ended.abort();
  box.remove();
});

/*
 * Checks the one overlay that all callers share, from its layer to its callback, and which texts
 * reach the subscribers of the accessibility message.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { announce, createAccessibilityMessage, messageLevel } from './accessibility.ts';
import { hideOverlay, showOverlay } from './overlayDisplay.ts';

useOfflineApp();

// The overlay test ends with an overlay in the page that ignores taps, so this removes it without
// calling back.
afterEach(() => hideOverlay());

const overlays = () => document.querySelectorAll<HTMLElement>('#overlay');

it('shows a single overlay, and reports only once that it was closed', () => {
  const [first, second] = [vi.fn(), vi.fn()];
  showOverlay(first, 100);
  showOverlay(second, 110);
  expect([...overlays()].map(({ style }) => style.zIndex)).toEqual(['100']);
  overlays()[0]?.click();
  // The tap has already called `first`, so `second` is skipped although it is passed here
  // directly.
  hideOverlay(second);
  expect([overlays().length, first.mock.calls.length, second.mock.calls.length]).toEqual([0, 1, 0]);

  showOverlay(first, undefined, undefined, undefined, true);
  overlays()[0]?.click();
  expect([overlays().length, first.mock.calls.length]).toEqual([1, 1]);
});

it('announces each text only once in a row', () => {
  const message = createAccessibilityMessage();
  const onMessage = vi.fn();
  const end = message.subscribe(onMessage);
  announce('Saved');
  announce('Saved', messageLevel.IMMEDIATE);
  announce('');
  announce('Offline', messageLevel.IMMEDIATE);
  end();
  expect(onMessage.mock.calls).toEqual([
    [{ text: 'Saved', level: 'polite' }],
    [{ text: 'Offline', level: 'assertive' }],
  ]);
});

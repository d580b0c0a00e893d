/*
 * Simulates a phone's keyboard by faking the measurements of the visual viewport, then checks the
 * room made on the page and the scrolling.
 */
import { expect, it, vi } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { followKeyboard } from './followKeyboard.ts';

const app = useOfflineApp();

it('makes room for the keyboard, and scrolls the focused field into view', () => {
  const viewportHeight = vi.spyOn(VisualViewport.prototype, 'height', 'get');
  const cover = (height: number) => {
    viewportHeight.mockReturnValue(innerHeight - height);
    // Needed because `followKeyboard` measures again only when the viewport reports a resize or
    // scroll.
    visualViewport?.dispatchEvent(new Event('resize'));
    return getComputedStyle(document.documentElement).getPropertyValue('--keyboard-room');
  };
  const field = document.createElement('input');
  document.body.append(field);
  field.focus();
  const scrollIntoView = vi.spyOn(field, 'scrollIntoView');
  followKeyboard(app.runtime);
  // The second value is the height of a browser bar.
  expect([cover(300), cover(56), cover(280)]).toEqual(['300px', '', '280px']);
  // 300 and 280 both count as a rise from 0, since 56 resets the height in between. Directly after
  // 300, 280 would be lower and wouldn't scroll.
  expect(scrollIntoView).toHaveBeenCalledTimes(2);
  field.remove();
  app.runtime.end();
  expect(getComputedStyle(document.documentElement).getPropertyValue('--keyboard-room')).toBe('');
});

it('leaves the scroll position alone if the user has zoomed in', () => {
  vi.spyOn(VisualViewport.prototype, 'scale', 'get').mockReturnValue(2);
  vi.spyOn(VisualViewport.prototype, 'offsetTop', 'get').mockReturnValue(50);
  // Together with the offset of 50, this page height would cause a scroll to the top at normal
  // zoom.
  vi.spyOn(document.documentElement, 'scrollHeight', 'get').mockReturnValue(innerHeight);
  const scrollTo = vi.spyOn(window, 'scrollTo');
  followKeyboard(app.runtime);
  visualViewport?.dispatchEvent(new Event('scroll'));
  expect(scrollTo).not.toHaveBeenCalled();
});

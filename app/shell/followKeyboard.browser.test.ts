import { SimulatedPhone } from 'platform/simulated';
import { expect, it, onTestFinished, vi } from 'vitest';
import { startCore } from 'vkcore';
import { followKeyboard } from './followKeyboard.ts';

it('keeps what stands at the lower edge above the keyboard, and the field in sight that it came for', async () => {
  const runtime = startCore(await new SimulatedPhone().start());
  onTestFinished(() => runtime.end());
  const covered = vi.spyOn(VisualViewport.prototype, 'height', 'get');
  const cover = (height: number) => {
    covered.mockReturnValue(innerHeight - height);
    visualViewport?.dispatchEvent(new Event('resize'));
    return getComputedStyle(document.documentElement).getPropertyValue('--keyboard-room');
  };
  const field = document.createElement('input');
  document.body.append(field);
  field.focus();
  const show = vi.spyOn(field, 'scrollIntoView');
  followKeyboard(runtime);
  // The second is a bar of the browser.
  expect([cover(300), cover(56), cover(280)]).toEqual(['300px', '', '280px']);
  expect(show).toHaveBeenCalledTimes(2);
  field.remove();
  runtime.end();
  expect(getComputedStyle(document.documentElement).getPropertyValue('--keyboard-room')).toBe('');
});

it('leaves the page where somebody who has zoomed in moves it', async () => {
  const runtime = startCore(await new SimulatedPhone().start());
  onTestFinished(() => runtime.end());
  vi.spyOn(VisualViewport.prototype, 'scale', 'get').mockReturnValue(2);
  vi.spyOn(VisualViewport.prototype, 'offsetTop', 'get').mockReturnValue(50);
  vi.spyOn(document.documentElement, 'scrollHeight', 'get').mockReturnValue(innerHeight);
  const push = vi.spyOn(window, 'scrollTo');
  followKeyboard(runtime);
  visualViewport?.dispatchEvent(new Event('scroll'));
  expect(push).not.toHaveBeenCalled();
});

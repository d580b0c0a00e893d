/*
 * Tests the hooks that hold state, measure elements or read a context. Most tests render a probe
 * button whose component copies the hook's result into a local variable, change something, and
 * then check that variable. Those for timers move a fake clock, while those that depend on layout
 * poll until the browser has measured.
 */
import { createElement, render } from 'preact';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EnvironmentProvider } from '../environment/index.ts';
import { componentTextsId, loadComponentTexts } from '../translationBundle/index.ts';
import { matchBreakpoints, pickByBreakpoint } from './breakpoints.ts';
import {
  FormContext,
  useContainerBreakpointValues,
  useDebounce,
  useFloating,
  useFormContext,
  useId,
  useTimer,
  useTranslationBundle,
  useUncontrolledState,
  useViewportIntersect,
} from './index.ts';
import { act, useProbe } from './probe.testing.ts';

const page = useProbe();

// Only timeouts are faked, so promises, animation frames and observers still run for the tests
// that poll.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());
/**
 * Runs due timers inside `act`, so that the state they set is rendered before the next check.
 */
const passTime = (time: number) => act(() => void vi.advanceTimersByTime(time));

// A minimum width is inclusive, so 1024 already chooses lg. At 300 neither name matches and the
// first value is the fallback. A name without a breakpoint, such as huge, counts as not matching.
test.each([
  [{ sm: 'a', lg: 'b' }, 800, 'a'],
  [{ sm: 'a', lg: 'b' }, 1024, 'b'],
  [{ lg: 'a', xl: 'b' }, 300, 'a'],
  [{ sm: 'a', huge: 'b' }, 2000, 'a'],
])('from %j, a width of %i pixels chooses %s', (values, width, expected) => {
  const matches = matchBreakpoints({ sm: '0px', md: '600px', lg: '1024px' }, (length) => width >= parseInt(length, 10));
  expect(pickByBreakpoint(values, matches)).toBe(expected);
});

test('useContainerBreakpointValues chooses the value for the width of the container', async () => {
  let value: string | undefined;
  page.show(() => {
    const { breakpoint, ref } = useContainerBreakpointValues({ sm: 'narrow', md: 'wide' });
    value = breakpoint;
    // With content-box, padding and border don't count towards the 600 pixels, which just reach
    // md. One pixel less falls back to sm.
    return { ref, style: { boxSizing: 'content-box', width: '600px' } };
  });
  expect(value).toBe('narrow');
  await expect.poll(() => value).toBe('wide');
  page.button.style.width = '599px';
  await expect.poll(() => value).toBe('narrow');
});

test('useDebounce returns a changing value only after it has stayed the same for the delay', () => {
  let value = 0;
  let settled: number | undefined;
  const draw = page.show(() => {
    settled = useDebounce(value, 500);
    return {};
  });
  // The loop assigns the outer variable that the probe reads. Each change comes 1 ms before the
  // delay of 500 would end and starts it anew, so even after 1497 ms the value is still 0.
  for (value of [1, 2, 3]) {
    draw();
    passTime(499);
    expect(settled).toBe(0);
  }
  passTime(1);
  expect(settled).toBe(3);
});

test('useTimer waits for the full time again when it is restarted', () => {
  let isStarted = true;
  let isOver = false;
  const draw = page.show(() => {
    isOver = useTimer({ isStarted, delay: 50 });
    return {};
  });
  // Stopping after 49 ms discards that time, so the second start needs 49 + 1 ms. The fourth step
  // renders again with the timer still started, which must not restart it. Stopping resets the
  // result without any time passing.
  const steps: readonly (readonly [isStarted: boolean, time: number, isOver: boolean])[] = [
    [true, 49, false],
    [false, 50, false],
    [true, 49, false],
    [true, 1, true],
    [false, 0, false],
  ];
  for (const [started, time, expected] of steps) {
    isStarted = started;
    draw();
    passTime(time);
    expect(isOver).toBe(expected);
  }
});

test('useUncontrolledState reports only values that differ from the last one reported', () => {
  const events: unknown[] = [];
  let set: ((value: string, by: string) => void) | undefined;
  let value: string | undefined;
  page.show(() => {
    [value, set] = useUncontrolledState<string, [string]>('a', (...args) => void events.push(args));
    return {};
  });
  act(() => {
    // All four calls happen before the next rendering, so each value has to be compared with the
    // last one reported, not with the one last rendered. The first "a" equals the initial value
    // and is skipped, as is the second "b".
    for (const next of ['a', 'b', 'b', 'a']) set?.(next, 'user');
  });
  expect(value).toBe('a');
  expect(events).toEqual([
    ['b', 'user'],
    ['a', 'user'],
  ]);
});

test('useId returns unique ids that stay the same', () => {
  const ids: string[] = [];
  const draw = page.show(() => {
    ids.push(useId(), useId());
    return {};
  });
  draw();
  // Each rendering adds two ids, so the last two of the four come from the second one.
  expect(ids.slice(2)).toEqual(ids.slice(0, 2));
  expect(new Set(ids).size).toBe(2);
  expect(ids[0]).toMatch(/^_[0-9a-z]+$/);
});

test('a form that changes one setting keeps the defaults of the others', () => {
  let settings: object | undefined;
  const Reader = () => {
    settings = useFormContext();
    return null;
  };
  const form = createElement(FormContext.Provider, { value: { isReadonly: true } }, createElement(Reader, null));
  act(() => render(form, page.host));
  expect(settings).toMatchObject({ isReadonly: true, isDisabled: false, labelEdge: 'inside', labelStartWidth: '33%' });
});

test('useTranslationBundle returns loaded texts, and throws if they are missing', async () => {
  const texts = await loadComponentTexts('de');
  const Close = () => useTranslationBundle(componentTextsId).close();
  const draw = (translations: object) =>
    act(() => {
      const environment = { translations: { ...translations } };
      render(createElement(EnvironmentProvider, { environment }, createElement(Close, null)), page.host);
    });
  draw({ [componentTextsId]: texts });
  expect(page.host.textContent).toBe('Schließen');
  // Rendering is synchronous here, so the hook's error leaves `draw` directly and needs no promise
  // to catch it.
  expect(() => draw({})).toThrow(`Translation bundle ${componentTextsId} is not loaded.`);
});

test('useViewportIntersect reports when the end of a list becomes visible', async () => {
  const scroller = document.createElement('div');
  scroller.innerHTML = '<p></p><b>End</b>';
  scroller.style.cssText = 'height: 100px; overflow: auto';
  for (const filler of scroller.querySelectorAll('p')) filler.style.height = '1000px';
  page.host.append(scroller);
  const onIntersect = vi.fn();
  page.show(() => {
    useViewportIntersect({ scroller: () => scroller }, 50, 'b', onIntersect);
    return {};
  });
  expect(onIntersect).not.toHaveBeenCalled();
  // Moves the lower edge of the 100 pixel high view to about 1040, past the 1000 pixels of filler
  // that hid the end.
  scroller.scrollTop = 940;
  await expect.poll(() => onIntersect.mock.calls.length).toBeGreaterThan(0);
});

test('useFloating places an element below its anchor', async () => {
  let position: object | undefined;
  // An anchor needs no element, only a box. This one ends at 40 + 20 = 60, where the floating
  // element should start. It's created outside the component, so each rendering passes the same
  // object.
  const anchor = { getBoundingClientRect: () => new DOMRect(100, 40, 50, 20) };
  page.show(() => {
    const { x, y, isPositioned, refs } = useFloating({ placement: 'bottom-start', strategy: 'fixed' });
    position = { x, y, isPositioned };
    refs.setReference(anchor);
    return { ref: refs.setFloating, style: { position: 'fixed', top: 0, left: 0 } };
  });
  await expect.poll(() => position).toEqual({ x: 100, y: 60, isPositioned: true });
});

/*
 * Matches breakpoints against the viewport width and keeps the result current while the window is
 * resized. The first result is calculated during the first rendering, and a `resize` listener
 * recalculates it until the component unmounts.
 */
import { useEffect, useState } from 'preact/hooks';
import {
  type BreakpointMatches,
  type Breakpoints,
  defaultBreakpoints,
  matchBreakpoints,
  pickByBreakpoint,
} from './breakpoints.ts';

const matchViewport = (breakpoints: Breakpoints) =>
  matchBreakpoints(breakpoints, (length) => matchMedia(`(min-width: ${length})`).matches);

/** Returns which breakpoints the window has reached. Later changes of `breakpoints` have no effect. */
export function useBreakpoints(breakpoints: Breakpoints = defaultBreakpoints): BreakpointMatches {
  const [initialBreakpoints] = useState(breakpoints);
  const [matches, setMatches] = useState(() => matchViewport(initialBreakpoints));
  useEffect(() => {
    const update = () =>
      setMatches((old) => {
        const next = matchViewport(initialBreakpoints);
        // Resizing fires many events, but returning the old object skips the rendering unless a
        // breakpoint was crossed. With one at 768px, going from 800 to 900 pixels keeps `old`,
        // while going to 700 returns `next`.
        return Object.keys(next).every((name) => next[name] === old[name]) ? old : next;
      });
    addEventListener('resize', update);
    return () => removeEventListener('resize', update);
  }, [initialBreakpoints]);
  return matches;
}

export function useBreakpointValues<Value>(
  values: Readonly<Record<string, Value>>,
  breakpoints?: Breakpoints,
): Value | undefined {
  return pickByBreakpoint(values, useBreakpoints(breakpoints));
}

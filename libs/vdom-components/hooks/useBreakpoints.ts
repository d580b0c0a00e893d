import { useEffect, useState } from 'preact/hooks';
import {
  type BreakpointMatches,
  type Breakpoints,
  defaultBreakpoints,
  matchBreakpoints,
  pickByBreakpoint,
} from './breakpoints.ts';

const ofViewport = (breakpoints: Breakpoints) =>
  matchBreakpoints(breakpoints, (length) => matchMedia(`(min-width: ${length})`).matches);

/** Returns which breakpoints the window has reached. Later changes of `breakpoints` have no effect. */
export function useBreakpoints(breakpoints: Breakpoints = defaultBreakpoints): BreakpointMatches {
  const [table] = useState(breakpoints);
  const [matches, setMatches] = useState(() => ofViewport(table));
  useEffect(() => {
    const follow = () =>
      setMatches((old) => {
        const next = ofViewport(table);
        return Object.keys(next).every((name) => next[name] === old[name]) ? old : next;
      });
    addEventListener('resize', follow);
    return () => removeEventListener('resize', follow);
  }, [table]);
  return matches;
}

export function useBreakpointValues<Value>(
  values: Readonly<Record<string, Value>>,
  breakpoints?: Breakpoints,
): Value | undefined {
  return pickByBreakpoint(values, useBreakpoints(breakpoints));
}

import { useCallback, useMemo, useRef, useState } from 'preact/hooks';
import {
  type BreakpointMatches,
  type Breakpoints,
  defaultBreakpoints,
  matchBreakpoints,
  pickByBreakpoint,
} from './breakpoints.ts';

type ContainerRef = (container: Element | null) => void;

/**
 * Returns which breakpoints the element with the returned `ref` has reached. Until it's measured, its width counts as
 * 0.
 */
export function useContainerBreakpoints(breakpoints: Breakpoints = defaultBreakpoints): {
  readonly breakpointMatches: BreakpointMatches;
  readonly ref: ContainerRef;
} {
  const [width, setWidth] = useState(0);
  const observer = useRef<ResizeObserver | null>(null);
  const ref = useCallback((container: Element | null) => {
    observer.current?.disconnect();
    if (!container) return;
    observer.current = new ResizeObserver((entries) => setWidth(entries.at(-1)?.contentRect.width ?? 0));
    observer.current.observe(container);
  }, []);
  // Depends only on the width, since callers often pass a new `breakpoints` object for each rendering.
  const breakpointMatches = useMemo(
    () => matchBreakpoints(breakpoints, (length) => width >= Number.parseInt(length, 10)),
    [width],
  );
  return { breakpointMatches, ref };
}

export function useContainerBreakpointValues<Value>(
  values: Readonly<Record<string, Value>>,
  breakpoints?: Breakpoints,
): { readonly breakpoint: Value | undefined; readonly ref: ContainerRef } {
  const { breakpointMatches, ref } = useContainerBreakpoints(breakpoints);
  return { breakpoint: pickByBreakpoint(values, breakpointMatches), ref };
}

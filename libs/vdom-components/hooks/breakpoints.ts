/** Minimum widths at which a layout changes, by name, smallest first. */
export type Breakpoints = Readonly<Record<string, string>>;
export type BreakpointMatches = Readonly<Record<string, boolean>>;

export const defaultBreakpoints = { sm: '0px', md: '600px', lg: '1024px', xl: '1440px' } as const;

export const matchBreakpoints = (breakpoints: Breakpoints, matches: (length: string) => boolean): BreakpointMatches =>
  Object.fromEntries(Object.entries(breakpoints).map(([name, length]) => [name, matches(length)]));

/** Returns the value of the last breakpoint that matches, or the first value if none does. */
export function pickByBreakpoint<Value>(
  values: Readonly<Record<string, Value>>,
  matches: BreakpointMatches,
): Value | undefined {
  const [first, ...others] = Object.entries(values);
  return (others.findLast(([name]) => matches[name]) ?? first)?.[1];
}

import {
  type ComputePositionReturn,
  computePosition,
  type Middleware,
  type Placement,
  type ReferenceElement,
  type Strategy,
} from '@floating-ui/dom';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { useLatest } from './useLatest.ts';

export {
  autoPlacement,
  autoUpdate,
  detectOverflow,
  flip,
  hide,
  inline,
  limitShift,
  type Middleware,
  offset,
  type Placement,
  type ReferenceElement,
  shift,
  size,
} from '@floating-ui/dom';

export interface FloatingOptions {
  readonly placement?: Placement | undefined;
  readonly strategy?: Strategy | undefined;
  /** Steps of the positioning. Pass the same array each time, or every rendering calculates the position again. */
  readonly middleware?: readonly Middleware[] | undefined;
  /**
   * `autoUpdate` or a similar function. It has to call `update` for each positioning, including the first one, until
   * the returned function is called.
   */
  readonly whileElementsMounted?:
    | ((reference: ReferenceElement, floating: HTMLElement, update: () => void) => () => void)
    | undefined;
}

interface Position extends Pick<ComputePositionReturn, 'placement' | 'strategy' | 'middlewareData'> {
  /** In pixels, relative to the containing block of the floating element. Null until it's calculated. */
  readonly x: number | null;
  readonly y: number | null;
}

export interface Floating extends Position {
  readonly isPositioned: boolean;
  readonly update: () => void;
  /**
   * The setters never change, so they can be used as `ref`. The reference can also be an object that only has a
   * bounding box.
   */
  readonly refs: {
    readonly setReference: (reference: ReferenceElement | null) => void;
    readonly setFloating: (floating: HTMLElement | null) => void;
    readonly reference: { readonly current: ReferenceElement | null };
    readonly floating: { readonly current: HTMLElement | null };
  };
}

/** Places an element beside another one, its anchor. */
export function useFloating({
  placement = 'bottom',
  strategy = 'absolute',
  middleware,
  whileElementsMounted,
}: FloatingOptions = {}): Floating {
  const [reference, setReference] = useState<ReferenceElement | null>(null);
  const [floating, setFloating] = useState<HTMLElement | null>(null);
  const [position, setPosition] = useState<Position>();
  const latest = useLatest({ reference, floating, placement, strategy, middleware });
  const lastRun = useRef(0);

  const update = useCallback(() => {
    lastRun.current += 1;
    const run = lastRun.current;
    const calculate = async () => {
      // Combines simultaneous updates, since measuring is expensive.
      await undefined;
      const { reference, floating, middleware = [], ...options } = latest.current;
      if (run !== lastRun.current || !reference || !floating) return;
      const next = await computePosition(reference, floating, { ...options, middleware: [...middleware] });
      if (run !== lastRun.current) return;
      setPosition((old) => (JSON.stringify(old) === JSON.stringify(next) ? old : next));
    };
    void calculate();
  }, [latest]);

  useLayoutEffect(() => {
    if (!reference || !floating) setPosition(undefined);
    else if (whileElementsMounted) return whileElementsMounted(reference, floating, update);
    else update();
  }, [reference, floating, whileElementsMounted, update]);
  useLayoutEffect(() => {
    if (latest.current.floating) update();
  }, [placement, strategy, middleware, latest, update]);
  useEffect(
    () => () => {
      lastRun.current += 1;
    },
    [],
  );

  return {
    ...(position ?? { x: null, y: null, placement, strategy, middlewareData: {} }),
    isPositioned: position !== undefined,
    update,
    refs: { setReference, setFloating, reference: { current: reference }, floating: { current: floating } },
  };
}

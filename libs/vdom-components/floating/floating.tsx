import type { ComponentChildren, Ref, RefObject } from 'preact';
import { useCallback, useLayoutEffect, useMemo, useRef } from 'preact/hooks';
import {
  autoUpdate,
  type FloatingOptions,
  flip,
  offset,
  type Placement,
  shift,
  useFloating,
} from '../hooks/useFloating.ts';
import { useOutsideClick } from '../hooks/useOutsideClick.ts';
import { afterPaint } from '../utils/afterPaint.ts';

/** Position in the window, in pixels. */
export interface Point {
  readonly x: number;
  readonly y: number;
}

interface Props {
  readonly ref?: Ref<HTMLDivElement> | undefined;
  readonly anchorRef: RefObject<Element | Point | null>;
  readonly placement?: Placement | undefined;
  /** Distance from the anchor, and shift along its edge, in pixels. */
  readonly offsetValue?: { readonly mainAxis?: number; readonly crossAxis?: number } | undefined;
  readonly class?: string | undefined;
  /** Called for clicks that end outside. */
  readonly onClickOutside?: ((event: MouseEvent) => void) | undefined;
  readonly children?: ComponentChildren;
}

const ignore = () => {};

/**
 * Calculates the first position after the browser has laid out both elements, just before it paints them, because
 * floating elements often get their content only after they are created. Watches for movements of the anchor only after
 * that, since setting this up takes long.
 */
const watchPosition: FloatingOptions['whileElementsMounted'] = (reference, floating, update) => {
  // `autoUpdate` calls its callback immediately, before the elements are laid out.
  let isWatching = false;
  const updateAfterResize = () => {
    if (isWatching) update();
  };
  const sizesOnly = { ancestorScroll: false, ancestorResize: false, layoutShift: false };
  const cleanups = [autoUpdate(reference, floating, updateAfterResize, sizesOnly)];
  isWatching = true;
  const watchAnchor = () => cleanups.push(autoUpdate(reference, floating, update, { elementResize: false }));
  cleanups.push(afterPaint(watchAnchor));
  return () => {
    for (const cleanUp of cleanups) cleanUp();
  };
};

/** Stays beside its anchor, even if that moves. Switches to the other side if there is no room. */
export function Floating(props: Props) {
  const { ref, anchorRef, placement = 'bottom', offsetValue, onClickOutside, children } = props;
  const { mainAxis = 0, crossAxis = 0 } = offsetValue ?? {};
  const middleware = useMemo(
    () => [offset({ mainAxis, crossAxis }), flip({ mainAxis: true, crossAxis: true }), shift()],
    [mainAxis, crossAxis],
  );
  const { x, y, refs } = useFloating({ placement, middleware, whileElementsMounted: watchPosition });
  const { setReference, setFloating } = refs;
  const ownElement = useRef<HTMLDivElement>(null);
  useOutsideClick({ isDisabled: !onClickOutside, ref: ownElement, handler: onClickOutside ?? ignore });

  const anchor = anchorRef.current;
  useLayoutEffect(() => {
    // The anchor may have been rendered together with this component.
    const { current } = anchorRef;
    setReference(current && !(current instanceof Element) ? boxAt(current) : current);
  }, [anchor, anchorRef, setReference]);

  const setElement = useCallback(
    (element: HTMLDivElement | null) => {
      ownElement.current = element;
      setFloating(element);
      assignRef(ref, element);
    },
    [ref, setFloating],
  );
  const style = {
    display: 'block',
    position: 'absolute',
    top: x === null ? '' : `${y}px`,
    left: x === null ? '' : `${x}px`,
  };
  return (
    <div ref={setElement} class={props.class} style={style}>
      {children}
    </div>
  );
}

function boxAt({ x, y }: Point) {
  return { getBoundingClientRect: () => new DOMRect(x, y, 0, 0) };
}

function assignRef<Value>(ref: Ref<Value> | undefined, value: Value | null): void {
  if (typeof ref === 'function') {
    ref(value);
  } else if (ref) {
    try {
      ref.current = value;
    } catch {
      throw new Error(`Cannot assign value '${value}' to ref '${ref}'`);
    }
  }
}

/*
 * Tracks whether an element is held down by the main mouse button or by touch. Handlers switch a
 * flag from `useFlag`, while a ref remembers between events that the mouse left during a press.
 */
import { useRef } from 'preact/hooks';
import { type DisablingOptions, useFlag } from './useFlag.ts';

export interface ActiveProps {
  readonly onMouseDown?: (event: MouseEvent) => void;
  readonly onMouseOut?: (event: MouseEvent) => void;
  readonly onMouseEnter?: (event: MouseEvent) => void;
  readonly onMouseUp?: () => void;
  readonly onTouchStart?: () => void;
  readonly onTouchEnd?: () => void;
  readonly onTouchCancel?: () => void;
}

/**
 * `buttons` is a bit mask in which 1 is the main button: 3 (main and secondary) gives 1 and
 * passes, 2 (secondary alone) gives 0.
 */
const isMainButtonDown = ({ buttons }: MouseEvent) => (buttons & 1) === 1;

/**
 * Whether the element is being pressed. If the mouse leaves with its button down and comes back, the press continues.
 */
export function useActive({ isDisabled = false }: DisablingOptions = {}): {
  readonly isActive: boolean;
  readonly activeProps: ActiveProps;
} {
  const [isActive, setActive] = useFlag(isDisabled);
  const hasLeft = useRef(false);
  if (isDisabled) return { isActive, activeProps: {} };
  const begin = () => setActive(true);
  const end = () => setActive(false);
  const activeProps = {
    onMouseDown: (event: MouseEvent) => {
      if (isMainButtonDown(event)) begin();
    },
    onMouseOut: (event: MouseEvent) => {
      if (isMainButtonDown(event)) hasLeft.current = true;
      end();
    },
    onMouseEnter: (event: MouseEvent) => {
      // Without `hasLeft`, dragging into the element with a button pressed elsewhere would count
      // as a press. If the button was released outside, the press doesn't resume.
      if (hasLeft.current && isMainButtonDown(event)) begin();
      hasLeft.current = false;
    },
    onMouseUp: end,
    onTouchStart: begin,
    onTouchEnd: end,
    onTouchCancel: end,
  };
  return { isActive, activeProps };
}

/*
 * Tracks whether a mouse is over the element, leaving out the mouse events that follow a tap. A
 * ref carries the touch from one handler to the next.
 */
import { useRef } from 'preact/hooks';
import { type DisablingOptions, useFlag } from './useFlag.ts';

export interface HoverProps {
  readonly ontouchend?: () => void;
  readonly onMouseEnter?: () => void;
  readonly onMouseLeave?: () => void;
}

export function useHover({ isDisabled = false }: DisablingOptions = {}): {
  readonly isHover: boolean;
  readonly hoverProps: HoverProps;
} {
  const [isHover, setHover] = useFlag(isDisabled);
  // After each tap, browsers report that a mouse has entered, but never that it leaves.
  const wasTouched = useRef(false);
  if (isDisabled) return { isHover, hoverProps: {} };
  const hoverProps = {
    ontouchend: () => {
      wasTouched.current = true;
    },
    onMouseEnter: () => {
      if (!wasTouched.current) setHover(true);
      // One touch suppresses one `onMouseEnter` only, so a real mouse that enters afterwards
      // counts as hovering again.
      wasTouched.current = false;
    },
    onMouseLeave: () => setHover(false),
  };
  return { isHover, hoverProps };
}

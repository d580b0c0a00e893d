import { useLayoutEffect, useRef } from 'preact/hooks';
import { useUser } from '../hooks/environment.ts';
import { type Scale, valueAt, valueBeside } from './scale.ts';

interface ChoiceOptions extends Scale {
  /** True if the value can't be changed. */
  readonly isLocked: boolean;
  readonly value: number | null;
  /** Called with the value that the user is about to choose, or null when there no longer is one. */
  readonly onInput?: ((detail: { readonly value: number | null }) => void) | undefined;
  readonly onCommit?: ((detail: { readonly value: number }) => void) | undefined;
}

type PointerEventOnScale = PointerEvent & { readonly currentTarget: HTMLElement };

/** Returns the event handlers with which the user chooses a value, using a pointer or the keyboard. */
export function useChoice({ isLocked, value, onInput, onCommit, ...scale }: ChoiceOptions) {
  const choice = useRef<number | null>(null);
  /** Area of the stars when the user pressed them. The gauge may move before the release, for example in a list. */
  const pressedArea = useRef<DOMRect | undefined>(undefined);
  /** True while the user is choosing with the keyboard. Until they press the stars, the pointer only rests there. */
  const isByKey = useRef(false);
  const isRtl = useUser().direction === 'rtl';
  const choose = (next: number | null) => {
    if (next === choice.current) return;
    choice.current = next;
    onInput?.({ value: next });
  };
  const reset = () => {
    isByKey.current = false;
    choose(null);
  };
  const commit = () => {
    isByKey.current = false;
    if (choice.current !== null) onCommit?.({ value: choice.current });
  };
  const chooseAtPointer = ({ currentTarget, clientX, clientY }: PointerEventOnScale) => {
    const { left, right, width, top, bottom } = pressedArea.current ?? currentTarget.getBoundingClientRect();
    // The user can cancel a press by releasing it above or below the stars.
    const isCanceled = pressedArea.current !== undefined && (clientY < top || clientY > bottom);
    choose(isCanceled ? null : valueAt((isRtl ? right - clientX : clientX - left) / width, scale));
  };
  const cancel = () => {
    pressedArea.current = undefined;
    if (!isByKey.current) choose(null);
  };
  const step = (direction: 1 | -1) => choose(valueBeside(choice.current ?? value ?? 0, direction, scale));
  const keyActions: Readonly<Record<string, () => void>> = {
    ArrowRight: () => step(isRtl ? -1 : 1),
    ArrowLeft: () => step(isRtl ? 1 : -1),
    ArrowUp: () => step(1),
    ArrowDown: () => step(-1),
    Home: () => choose(0),
    End: () => choose(scale.max),
    Enter: commit,
  };
  useLayoutEffect(() => {
    // The user can't complete the choice any more.
    if (isLocked) reset();
  }, [isLocked]);
  if (isLocked) return {};
  return {
    onPointerDown(event: PointerEventOnScale) {
      isByKey.current = false;
      pressedArea.current = event.currentTarget.getBoundingClientRect();
      event.currentTarget.setPointerCapture(event.pointerId);
      chooseAtPointer(event);
    },
    onPointerMove(event: PointerEventOnScale) {
      if (!isByKey.current) chooseAtPointer(event);
    },
    onPointerUp() {
      // The user may have pressed another gauge, which has left the page.
      if (pressedArea.current) commit();
      pressedArea.current = undefined;
    },
    onPointerLeave: cancel,
    // The browser cancels the pointer when the user starts to scroll.
    onPointerCancel: cancel,
    onBlur: reset,
    onKeyDown(event: KeyboardEvent) {
      // Commits the value, but doesn't prevent the default action, so that the focus moves on as usual.
      if (event.key === 'Tab' && !event.shiftKey) commit();
      const action = keyActions[event.key];
      if (!action) return;
      event.preventDefault();
      isByKey.current = true;
      action();
    },
  };
}

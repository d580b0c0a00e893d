import { useRef } from 'preact/hooks';
import { useUser } from '../hooks/environment.ts';
import { type Scale, valueAt, valueBeside } from './scale.ts';

interface ChoiceOptions extends Scale {
  readonly value: number | null;
  /** Called with the value that the user is about to choose, or null when there no longer is one. */
  readonly onInput?: ((detail: { readonly value: number | null }) => void) | undefined;
  readonly onCommit?: ((detail: { readonly value: number }) => void) | undefined;
}

type Pointed = PointerEvent & { readonly currentTarget: HTMLElement };

/** Lets the user choose a value with a pointer or the keyboard. */
export function useChoice({ value, onInput, onCommit, ...scale }: ChoiceOptions) {
  const choice = useRef<number | null>(null);
  const isRtl = useUser().direction === 'rtl';
  const choose = (next: number | null) => {
    if (next === choice.current) return;
    choice.current = next;
    onInput?.({ value: next });
  };
  const commit = () => {
    if (choice.current !== null) onCommit?.({ value: choice.current });
  };
  const follow = ({ currentTarget, clientX }: Pointed) => {
    const { left, right, width } = currentTarget.getBoundingClientRect();
    choose(valueAt((isRtl ? right - clientX : clientX - left) / width, scale));
  };
  const step = (direction: 1 | -1) => choose(valueBeside(choice.current ?? value ?? 0, direction, scale));
  const keys: Readonly<Record<string, () => void>> = {
    ArrowRight: () => step(isRtl ? -1 : 1),
    ArrowLeft: () => step(isRtl ? 1 : -1),
    ArrowUp: () => step(1),
    ArrowDown: () => step(-1),
    Home: () => choose(0),
    End: () => choose(scale.max),
    Enter: commit,
  };
  return {
    onPointerDown: follow,
    onPointerMove: follow,
    onPointerUp: commit,
    onPointerLeave: () => choose(null),
    // The user is scrolling.
    onPointerCancel: () => choose(null),
    onBlur: () => choose(null),
    onKeyDown(event: KeyboardEvent) {
      // Only stores the value. The focus has to move on as usual.
      if (event.key === 'Tab' && !event.shiftKey) commit();
      const act = keys[event.key];
      if (!act) return;
      event.preventDefault();
      act();
    },
  };
}

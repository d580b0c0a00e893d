import { useReducer, useRef } from 'preact/hooks';
import { getClientHints } from '../utils/clientHints.ts';
import type { ValueUpdateDetail } from '../utils/valueUpdateDetail.ts';

type Control = HTMLInputElement | HTMLTextAreaElement;
type Listener = (detail: ValueUpdateDetail<string>) => void;

interface Options {
  readonly value?: string | undefined;
  readonly onInput?: Listener | undefined;
  readonly onCommit?: Listener | undefined;
  readonly onKeyDown?: ((event: KeyboardEvent) => void) | undefined;
}

const textOf = ({ currentTarget }: Event) => (isControl(currentTarget) ? currentTarget.value : '');
const isControl = (target: EventTarget | null): target is Control =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;

/** On Android nearly every word is composed, so that waiting for its end would mean to hear nothing of the typing. */
const isHeardWhileComposing = () => getClientHints().platform === 'android';

/** Tells of a text as it is typed, and once it is finished: when the focus leaves it, or by the Enter key. */
export function useTextFieldInputHandlers({ value, onInput, onCommit, onKeyDown }: Options) {
  const committed = useRef(value);
  const seen = useRef(value);
  const typed = useRef(value);
  const hasJustTyped = useRef(false);
  /** What stands in the field while the user composes a character that nobody has heard of yet. */
  const composed = useRef<string>(undefined);
  const [, renderAgain] = useReducer((count: number) => count + 1, 0);
  if (value !== seen.current) {
    seen.current = value;
    // What the owner made of the typing, such as a shorter text, has still to be committed.
    if (!hasJustTyped.current && value !== typed.current) committed.current = value;
  }
  hasJustTyped.current = false;

  const commit = (event: Event) => {
    const text = textOf(event);
    if (text === (committed.current ?? '')) return;
    const previousValue = committed.current;
    committed.current = text;
    onCommit?.({ previousValue, value: text });
  };
  const write = (text: string) => {
    typed.current = text;
    hasJustTyped.current = true;
    onInput?.({ previousValue: value, value: text });
    // The owner may have refused the text, which then has to leave the field.
    renderAgain(undefined);
  };
  return {
    /** What to show: nothing may be written into a field while its user composes. */
    text: composed.current ?? value ?? '',
    /** Does what typing the text would do. */
    write,
    handlers: {
      onBlur: commit,
      onKeyDown: (event: KeyboardEvent) => {
        onKeyDown?.(event);
        if (event.key === 'Enter' && composed.current === undefined) commit(event);
      },
      oncompositionstart: (event: Event) => {
        if (!isHeardWhileComposing()) composed.current = textOf(event);
      },
      oncompositionend: (event: Event) => {
        if (composed.current === undefined) return;
        composed.current = undefined;
        // Browsers tell of no input after this.
        write(textOf(event));
      },
      onInput: (event: Event) => {
        if (composed.current === undefined) write(textOf(event));
        else composed.current = textOf(event);
      },
    },
  };
}

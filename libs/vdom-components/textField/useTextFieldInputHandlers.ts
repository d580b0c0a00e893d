import { useLayoutEffect, useReducer, useRef } from 'preact/hooks';
import { getClientHints } from '../utils/clientHints.ts';
import type { ValueUpdateDetail } from '../utils/valueUpdateDetail.ts';

type Control = HTMLInputElement | HTMLTextAreaElement;
type Listener = (detail: ValueUpdateDetail<string>) => void;

interface Options {
  readonly value?: string | undefined;
  readonly isDisabled?: boolean | undefined;
  readonly onInput?: Listener | undefined;
  readonly onCommit?: Listener | undefined;
  readonly onKeyDown?: ((event: KeyboardEvent) => void) | undefined;
}

const textOf = ({ currentTarget }: Event) => (isControl(currentTarget) ? currentTarget.value : '');
const isControl = (target: EventTarget | null): target is Control =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;

/**
 * On Android, nearly every word is a composition. If changes were reported only at the end of a composition, hardly any
 * typing would be reported.
 */
const reportsWhileComposing = () => getClientHints().platform === 'android';

/** Reports a text while it's typed, and again when it's finished: when the user presses Enter or leaves the field. */
export function useTextFieldInputHandlers({ value, isDisabled, onInput, onCommit, onKeyDown }: Options) {
  const committedText = useRef(value);
  const ownersValue = useRef(value);
  const typedText = useRef(value);
  const hasJustTyped = useRef(false);
  /** Text in the field while the user is composing a character that hasn't been reported yet. */
  const composedText = useRef<string>(undefined);
  const [, renderAgain] = useReducer((count: number) => count + 1, 0);
  if (value !== ownersValue.current) {
    ownersValue.current = value;
    // A value that the owner sets doesn't have to be committed. But if the owner has only changed the typed text, for
    // example shortened it, the result still has to be committed.
    if (!hasJustTyped.current && value !== typedText.current) committedText.current = value;
  }
  hasJustTyped.current = false;

  const commitText = (text: string) => {
    if (text === (committedText.current ?? '')) return;
    const previousValue = committedText.current;
    committedText.current = text;
    onCommit?.({ previousValue, value: text });
  };
  const commit = (event: Event) => commitText(textOf(event));
  useLayoutEffect(() => {
    // Disabled fields don't receive a "blur" event.
    if (isDisabled && value !== undefined && value === typedText.current) commitText(value);
  }, [isDisabled]);
  const typeText = (text: string) => {
    typedText.current = text;
    hasJustTyped.current = true;
    onInput?.({ previousValue: value, value: text });
    // The owner may have refused the text. Rendering again removes it from the field.
    renderAgain(undefined);
  };
  return {
    /** Text to show. The field must not be changed while the user is composing a character. */
    text: composedText.current ?? value ?? '',
    /** Has the same effect as typing the text. */
    typeText,
    handlers: {
      onBlur: commit,
      onKeyDown: (event: KeyboardEvent) => {
        onKeyDown?.(event);
        if (event.key === 'Enter' && composedText.current === undefined) commit(event);
      },
      oncompositionstart: (event: Event) => {
        if (!reportsWhileComposing()) composedText.current = textOf(event);
      },
      oncompositionend: (event: Event) => {
        if (composedText.current === undefined) return;
        composedText.current = undefined;
        // Browsers don't send an "input" event after this one.
        typeText(textOf(event));
      },
      onInput: (event: Event) => {
        if (composedText.current === undefined) typeText(textOf(event));
        else composedText.current = textOf(event);
      },
    },
  };
}

/*
 * Renders the search input and keeps its text in step with the caller. Typed text goes out through
 * onInputChanged, and the text to show comes back as value, which may be longer than what was
 * typed. During a composition the element's own text wins over value, and the end of the
 * composition reports the text.
 */
import type { RefObject } from 'preact';
import { useRef } from 'preact/hooks';
import { useFormReset, useSelectedText } from 'vdom-components/hooks';
import { AgentUtils } from '../../kernel/agent.ts';

/** ARIA attributes of the field. */
export interface FieldDescription {
  readonly 'aria-label': string | undefined;
  readonly role?: 'combobox';
  readonly 'aria-autocomplete'?: 'list';
  readonly 'aria-expanded'?: boolean;
  readonly 'aria-controls'?: string | undefined;
  readonly 'aria-activedescendant'?: string | undefined;
}

export interface InputSearchTextInputProps {
  readonly inputRef: RefObject<HTMLInputElement | null>;
  readonly description: FieldDescription;
  readonly value: string;
  readonly placeholder: string;
  readonly onInputChanged: (text: string) => void;
  readonly onKeyDown: (event: KeyboardEvent) => void;
  readonly onBlur?: () => void;
}

/**
 * Reports typed text. A word that is still being composed isn't reported, except on Android, where keyboards compose
 * every word.
 */
export function InputSearchTextInput({
  inputRef,
  description,
  onInputChanged,
  value,
  ...others
}: InputSearchTextInputProps) {
  useFormReset(inputRef);
  useSelectedText(inputRef, value);
  // A ref, because the handlers and the next render need the current state, and changing it must
  // not cause a render.
  const isComposing = useRef(false);
  // Reads the element instead of an event, so that both the input and the composition handlers can
  // use it.
  const reportInput = () => onInputChanged(inputRef.current?.value ?? '');
  const isUnfinishedWord = () => isComposing.current && AgentUtils.getAgentInfo().os !== AgentUtils.OS.ANDROID;
  return (
    <input
      {...description}
      {...others}
      class="kx-inputsearch-input kx-text-field-input"
      enterkeyhint="search"
      ref={inputRef}
      // Setting another value would end the composition.
      value={isComposing.current ? inputRef.current?.value : value}
      autocomplete="off"
      autocapitalize="off"
      spellcheck={false}
      onInput={() => isUnfinishedWord() || reportInput()}
      onCompositionStart={() => {
        isComposing.current = true;
      }}
      onCompositionEnd={() => {
        // Cleared before reporting, because a render that follows the report must apply value
        // again.
        isComposing.current = false;
        reportInput();
      }}
    />
  );
}

/*
 * Builds a text input inside its label and returns both, so callers can place the field and read
 * the input.
 */
import { make } from './make.ts';

export interface LabelledInput {
  readonly field: HTMLElement;
  readonly input: HTMLInputElement;
}

/** Creates a text field with its label. */
export function labelledInput(label: string, value = '', properties: Partial<HTMLInputElement> = {}): LabelledInput {
  // Properties come last and can therefore replace the defaults, even the value.
  const input = make('input', { className: 'vkm-field-value', placeholder: ' ', value, ...properties });
  return {
    input,
    field: make('label', { className: 'vkm-field' }, make('span', { className: 'vkm-field-label' }, label), input),
  };
}

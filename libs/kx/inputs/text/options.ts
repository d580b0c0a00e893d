import type { CountBy } from '../../locale/validation/calcLength.ts';
import type { EditableValueOptions } from '../editableValue/options.ts';

export interface LengthOption {
  readonly max?: number | null;
  readonly countBy?: CountBy;
  /** Whether a text area shows how much more can be written. */
  readonly counter?: 'none' | 'remaining';
}

export interface InputOptions extends EditableValueOptions {
  length?: LengthOption | null;
  /** Of plain widgets: a regular expression for the whole text. */
  pattern?: string | null;
}

export type Keyboard = 'auto' | 'email' | 'number' | 'search' | 'tel' | 'text' | 'url';

export interface InputTextOptions extends InputOptions {
  clearIcon?: 'always' | 'conditional' | 'never';
  virtualKeyboard?: Keyboard;
}

export interface InputPasswordOptions extends InputOptions {
  /** An icon with which the user can look at what he wrote. */
  maskIcon?: 'hidden' | 'visible';
}

export interface TextAreaOptions extends InputOptions {
  /** Up to how many rows it grows with its text; -1 for any number, 0 for a text area that does not grow. */
  maxRows?: number;
  resizeBehavior?: 'both' | 'horizontal' | 'none' | 'vertical';
}

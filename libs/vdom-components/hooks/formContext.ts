import { createContext } from 'preact';
import { useContext } from 'preact/hooks';

/** Settings that a form, or an element that acts as one, passes to the fields inside. */
export interface FormSettings {
  readonly isDisabled: boolean;
  readonly isFormLayout: boolean;
  readonly isReadonly: boolean;
  readonly labelEdge: 'inside' | 'start' | 'top' | 'none';
  /** Width of a label beside its field, as a CSS length. */
  readonly labelStartWidth: string;
  readonly labelWrapping: 'wrap' | 'truncate';
  readonly textAlign: 'start' | 'end' | 'right';
  /** "efficient" reserves room for one line of help, so that the form never moves. */
  readonly userAssistanceDensity: 'reflow' | 'efficient';
}

const defaults: FormSettings = {
  isDisabled: false,
  isFormLayout: false,
  isReadonly: false,
  labelEdge: 'inside',
  labelStartWidth: '33%',
  labelWrapping: 'wrap',
  textAlign: 'start',
  userAssistanceDensity: 'reflow',
};

export const FormContext = createContext<Partial<FormSettings>>({});

export const useFormContext = (): FormSettings => ({ ...defaults, ...useContext(FormContext) });

/** State that a field shares with its label and its other parts. Missing properties count as false. */
export interface FormFieldState {
  readonly hasValue?: boolean;
  readonly isDisabled?: boolean;
  readonly isFocused?: boolean;
  readonly isLoading?: boolean;
  readonly isReadonly?: boolean;
}

export const FormFieldContext = createContext<FormFieldState>({
  hasValue: false,
  isDisabled: false,
  isFocused: false,
  isLoading: false,
  isReadonly: false,
});

export const useFormFieldContext = (): FormFieldState => useContext(FormFieldContext);

import type { ConverterLike } from 'kxs/kxconverter';
import type { AddBusyState } from '../formField/busyState.ts';
import type { ValueMethods } from '../formField/handle.ts';
import type { Cell } from './cell.ts';
import type { ComponentMessaging } from './componentMessaging.ts';
import { formatOrStringify, formatValue, parseText } from './conversion.ts';
import type { FieldValidation, ValidationResult } from './fieldValidation.ts';
import { createMessageFromError } from './messages.ts';
import { ConverterErrorSymbol, type Parsed, type ValueState } from './valueState.ts';

/** Current settings of the field that affect how its value is converted and stored. */
export interface ValueRules<Value> {
  readonly converter?: ConverterLike<Value> | null | undefined;
  /** Whether to store an empty text as null. Defaults to true. */
  readonly shouldNormalizeValueOnCommit?: boolean | undefined;
  readonly addBusyState?: AddBusyState | undefined;
  /**
   * Returns the element of the field. Without this function, new values replace the text that the user is typing, and a
   * rejected text is lost when the element is moved.
   */
  readonly getElement?: (() => Element | null) | undefined;
}

interface Parts<Value> {
  readonly messaging: ComponentMessaging;
  readonly validation: FieldValidation;
  readonly value: Cell<Value | null>;
  readonly displayValue: Cell<string>;
  readonly rules: { readonly current: ValueRules<Value> };
}

/**
 * Value of a field. Stores user input as soon as it can be parsed and is valid. Widgets have their own `ValueModel`,
 * which handles `valid`, messages and new converters differently. A fault in one of the two classes may also exist in
 * the other.
 */
export class EditableValue<Value> implements ValueMethods {
  /** State as the field uses it. `wrapValueState` can replace some of the operations. */
  state: ValueState<Value>;
  /**
   * Display text that was formatted from the value. It isn't parsed again, since that could make the value less
   * precise.
   */
  #formattedText: string | undefined;
  #typedText: string | undefined;
  /** Whether the user has typed since the last commit. */
  #hasNewText = false;
  /** The text before the user's edit, if the application has set another value since. */
  #replacedText: { readonly text: string | undefined } | undefined;

  constructor(private readonly parts: Parts<Value>) {
    this.state = this.getState();
  }

  getState(): ValueState<Value> {
    const { setValue, setDisplayValue, getValueForValidation, setValueAfterValidation, refreshDisplayValue } = this;
    const operations = {
      setValue,
      setDisplayValue,
      getValueForValidation,
      setValueAfterValidation,
      refreshDisplayValue,
    };
    return { value: this.parts.value.value, displayValue: this.parts.displayValue.value, ...operations };
  }

  readonly setValue = (value: Value | null): void => {
    this.parts.value.value = value;
  };

  readonly setDisplayValue = (text: string): void => {
    this.parts.displayValue.value = text;
  };

  readonly setValueAfterValidation = (value: Value | null): void => {
    this.setValue(value);
    this.showValue(value);
  };

  readonly refreshDisplayValue = (): void => this.showValue(this.parts.value.value);

  /** Formats the value again in another language. A text that the user is typing stays. */
  readonly followLocale = (): void => {
    if (!this.#isEdited && this.parts.validation.valid !== 'invalidShown') this.state.refreshDisplayValue();
  };

  /** Commits a typed text that would have another meaning in the next language. */
  readonly prepareForLocale = (): void => {
    if (this.#isEdited && this.parts.rules.current.converter) void this.onCommit(this.parts.displayValue);
  };

  get #isEdited(): boolean {
    return this.parts.displayValue.value !== this.#formattedText;
  }

  readonly getValueForValidation: ValueState<Value>['getValueForValidation'] = (valid) =>
    valid === 'invalidShown' ? this.#readText() : this.parts.value.value;

  /** Called while the user is typing. */
  readonly onInput = ({ value = '' }: { readonly value?: string | undefined }): void => {
    this.#typedText = value;
    this.#hasNewText = true;
    this.setDisplayValue(value);
  };

  /** Whether the user is in the field, and has typed a text that isn't committed yet. */
  get isTyping(): boolean {
    return this.#hasNewText && this.parts.rules.current.getElement?.()?.contains(document.activeElement) === true;
  }

  /** Called when the focus has left the field. Text fields don't commit a text that they have committed before. */
  readonly endEdit = (): void => {
    if (this.#replacedText) void this.onCommit(this.parts.displayValue);
    this.#hasNewText = false;
  };

  /** Text that the user has typed and that was rejected. Undefined if the field shows something else. */
  get rejectedText(): string | undefined {
    const { value: text } = this.parts.displayValue;
    const isRejected = this.parts.validation.valid === 'invalidShown' && this.#isEdited;
    return isRejected && text === this.#typedText ? text : undefined;
  }

  /** Called when the user has finished typing. */
  readonly onCommit = async ({ value: text }: { readonly value?: string | undefined }): Promise<void> => {
    if (this.#showHiddenValue(text)) return;
    this.#endTyping();
    const value = this.#parse(text ?? '');
    if (value !== ConverterErrorSymbol) await this.onCommitValue(value);
  };

  /** Validates a value that the user has entered or chosen, and stores it if it's valid. */
  readonly onCommitValue = async (value: Value | null): Promise<ValidationResult> => {
    const { value: text } = this.parts.displayValue;
    const result = await this.parts.validation.validateValueOnInternalChange(value);
    if (result === 'VALID') this.#store(value, text);
    return result;
  };

  readonly validate = async (): Promise<'valid' | 'invalid'> => {
    const { validation, rules, displayValue } = this.parts;
    this.#showHiddenValue(displayValue.value);
    const value =
      validation.valid === 'invalidShown' ? this.state.getValueForValidation('invalidShown') : this.#readText();
    if (value === ConverterErrorSymbol) return 'invalid';
    const { value: text } = displayValue;
    const change = validation.getLatestChange();
    const end = rules.current.addBusyState?.('running component method validate');
    try {
      if (!(await validation.fullValidate(value))) return 'invalid';
      if (!change.isStale && !Object.is(value, this.parts.value.value)) this.#store(value, text);
      return 'valid';
    } finally {
      end?.();
    }
  };

  readonly reset = (): void => {
    this.parts.validation.validateValueOnExternalChange(this.parts.value.value);
    this.state.refreshDisplayValue();
  };

  readonly showMessages = (): void => {
    const { messaging, validation } = this.parts;
    if (!messaging.hasHiddenMessages()) return;
    messaging.showHiddenMessages();
    validation.setValid('invalidShown');
  };

  /** Validates again after the rules have changed. The typed text may be valid now. */
  async runFullValidationAndUpdateValue(): Promise<void> {
    const { validation, displayValue } = this.parts;
    const value = this.state.getValueForValidation(validation.valid);
    if (value === ConverterErrorSymbol) return;
    const { value: text } = displayValue;
    const result = await validation.validateValueOnInternalChange(value, { doNotClearMessagesCustom: true });
    if (result === 'VALID') this.#store(value, text);
  }

  /**
   * Stores a value set by the application, even if it's invalid. A text that the user is typing stays until it is
   * committed, or the next keys would be added to the new text.
   */
  setFromApplication(value: Value | null): void {
    this.parts.validation.validateValueOnExternalChange(value);
    const { displayValue, rules } = this.parts;
    if (this.isTyping && formatOrStringify(value, rules.current.converter) !== displayValue.value) {
      this.#replacedText ??= { text: this.#formattedText };
      this.#formattedText = undefined;
      this.setValue(value);
    } else {
      this.setValueAfterValidation(value);
    }
  }

  showValue(value: Value | null): void {
    this.#endTyping();
    try {
      this.#formattedText = formatValue(value, this.parts.rules.current.converter);
      this.setDisplayValue(this.#formattedText);
    } catch (error) {
      this.#formattedText = undefined;
      this.parts.validation.showErrors([createMessageFromError(error)]);
      this.setDisplayValue(formatValue(value));
    }
  }

  #endTyping(): void {
    this.#hasNewText = false;
    this.#replacedText = undefined;
  }

  /** If the user has restored the text before the edit, nothing was edited, and the new value must be shown. */
  #showHiddenValue(text: string | undefined): boolean {
    const isRestored = this.#replacedText !== undefined && this.#replacedText.text === text;
    if (isRestored) this.state.refreshDisplayValue();
    return isRestored;
  }

  /** Stores the value. If the user continued typing during the validation, the typed text stays. */
  #store(value: Value | null, textBefore: string): void {
    if (this.parts.displayValue.value === textBefore) {
      this.state.setValueAfterValidation(value);
    } else {
      this.setValue(value);
      this.#formattedText = undefined;
    }
  }

  #readText(): Parsed<Value> {
    const { value, displayValue } = this.parts;
    return this.#isEdited ? this.#parse(displayValue.value) : value.value;
  }

  #parse(text: string): Parsed<Value> {
    const { converter, shouldNormalizeValueOnCommit = true } = this.parts.rules.current;
    try {
      return parseText(text === '' && shouldNormalizeValueOnCommit ? null : text, converter);
    } catch (error) {
      this.parts.validation.supersede();
      this.parts.validation.showErrors([createMessageFromError(error)]);
      return ConverterErrorSymbol;
    }
  }
}

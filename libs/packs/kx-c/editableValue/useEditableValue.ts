/*
 * Keeps the value of a field, its display text, its validity and its messages in step. Everything
 * is held in cells and in one `EditableValue` object that is created at the first rendering and
 * kept. Text from the user enters through `onInput` and `onCommit`, chosen values through
 * `onCommitValue`, and values from the application through the effect on `options.value`. The
 * other effects react to new validators, converters, custom messages and locales, and most of them
 * first look at the validity, because an error on show needs a full validation.
 */
import { Config } from 'kxs/kxconfig';
import { useLayoutEffect, useMemo, useState } from 'preact/hooks';
import { useLatest } from 'vdom-components/hooks';
import type { ValueMethods } from '../formField/handle.ts';
import type { ValidState } from '../formField/properties.ts';
import { ComponentMessaging } from './componentMessaging.ts';
import { formatOrStringify } from './conversion.ts';
import { EditableValue, type ValueRules } from './editableValue.ts';
import type { ValidationResult, ValidationRules } from './fieldValidation.ts';
import { isShallowEqual, type MessageList } from './messages.ts';
import { useCell } from './useCell.ts';
import { useAfterFirstRender, useChangeEffect } from './useChangeEffect.ts';
import { useImplicitValidators, useValidators } from './useValidators.ts';
import type { ValueState } from './valueState.ts';

/**
 * One shared array, so that a field without custom messages has the same list at each rendering
 * and a comparison by identity finds no change.
 */
const noMessages: MessageList = [];

interface MessagingOptions {
  readonly messagesCustom?: MessageList | null | undefined;
  readonly onMessagesCustomChanged?: ((messages: MessageList) => void) | undefined;
}

function useComponentMessaging({ messagesCustom, onMessagesCustomChanged }: MessagingOptions): ComponentMessaging {
  const customMessages = messagesCustom ?? noMessages;
  const custom = useCell(customMessages, onMessagesCustomChanged);
  const shown = useCell(noMessages);
  const hidden = useCell(noMessages);
  // The initializer runs at the first rendering only, so the object keeps the three cells that it
  // gets there.
  const [messaging] = useState(() => new ComponentMessaging(custom, shown, hidden));
  useChangeEffect(customMessages, () => {
    // An application may pass back the list it received from `onMessagesCustomChanged`. Lists with
    // equal content are skipped, so such an echo doesn't set the messages again.
    if (!isShallowEqual(customMessages, custom.value)) messaging.setMessagesCustom(customMessages);
  });
  return messaging;
}

/** Settings and callbacks of a field's value. The properties of the field's element can be passed as they are. */
export interface EditableValueOptions<Value> extends ValueRules<Value>, Omit<ValidationRules, 'implicitValidators'> {
  /** Null means no value. Undefined leaves the current value unchanged. */
  readonly value?: Value | null | undefined;
  readonly required?: boolean | null | undefined;
  readonly labelHint?: string | null | undefined;
  readonly requiredMessageDetail?: string | null | undefined;
  readonly messagesCustom?: MessageList | null | undefined;
  /**
   * With 'none', `textFieldProps` has no `messages` at all. Null, undefined and 'display' all pass
   * them on.
   */
  readonly displayOptions?: { readonly messages?: 'display' | 'none' | null } | null | undefined;
  readonly onValueChanged?: ((value: Value | null) => void) | undefined;
  readonly onRawValueChanged?: ((text: string) => void) | undefined;
  readonly onValidChanged?: ((valid: ValidState) => void) | undefined;
  readonly onMessagesCustomChanged?: ((messages: MessageList) => void) | undefined;
  /** Replaces some operations of the state. Only for fields that don't show their value as text. */
  readonly wrapValueState?: (state: ValueState<Value>) => ValueState<Value>;
}

interface TextFieldProps {
  readonly messages?: MessageList;
  readonly value: string;
  readonly onInput: (detail: { readonly value?: string | undefined }) => void;
  readonly onCommit: (detail: { readonly value?: string | undefined }) => Promise<void>;
}

interface EditableValueResult<Value>
  extends Pick<ValueState<Value>, 'value' | 'displayValue' | 'setValue' | 'setDisplayValue'> {
  /** To pass to `useFormFieldHandle`. */
  readonly methods: ValueMethods;
  /** To pass to a text field of `vdom-components`. */
  readonly textFieldProps: TextFieldProps;
  /** For fields whose values are chosen instead of typed: stores the value if it's valid. */
  readonly onCommitValue: (value: Value | null) => Promise<ValidationResult>;
}

/** Rejected texts of elements that have left the page, with their values at that time. */
const rejectedTexts = new WeakMap<Element, { readonly text: string; readonly value: unknown }>();

/** Shows a rejected text again, with its error, when the element returns to the page with the same value. */
function useRejectedText<Value>(
  field: EditableValue<Value>,
  value: { readonly value: Value | null },
  getElement: EditableValueOptions<Value>['getElement'],
): void {
  // The empty dependency list ties this to mounting and unmounting. The cleanup stores the text
  // under the element, and the next mounting inside the same element picks it up.
  useLayoutEffect(() => {
    const element = getElement?.();
    if (!element) return undefined;
    const rejected = rejectedTexts.get(element);
    // Removed before it is used, so one stored text is restored at most once. If it is rejected
    // again, the cleanup stores it anew.
    rejectedTexts.delete(element);
    // Suppose 'Corks' was rejected while the value was 'Cork'. If the element returns with 'Cork',
    // the text is shown again. If it returns with 'Mallow', the text is dropped.
    if (rejected && Object.is(rejected.value, value.value)) {
      // The text takes the same way as a typed one, input and then commit, so that it is validated
      // again instead of just being displayed.
      field.onInput({ value: rejected.text });
      void field.onCommit({ value: rejected.text });
    }
    return () => {
      const { rejectedText: text } = field;
      if (text !== undefined) rejectedTexts.set(element, { text, value: value.value });
    };
  }, []);
}

/** Manages the value of a field, its display text, its messages and its validity. */
export function useEditableValue<Value>(options: EditableValueOptions<Value>): EditableValueResult<Value> {
  const { displayOptions, onValueChanged, onRawValueChanged } = options;
  const messaging = useComponentMessaging(options);
  const implicitValidators = useImplicitValidators(options);
  const validation = useValidators(messaging, { ...options, implicitValidators });
  // Undefined can't mean "unchanged" at the first rendering, so it counts as no value here.
  const value = useCell<Value | null>(options.value ?? null, onValueChanged);
  const [initialText] = useState(() => formatOrStringify(value.value, options.converter));
  const displayValue = useCell(initialText, onRawValueChanged);
  // The `EditableValue` outlives the rendering that creates it. It gets its rules through
  // `useLatest` because the options of the first rendering would become outdated.
  const rules = useLatest<ValueRules<Value>>(options);
  const [field] = useState(() => new EditableValue({ messaging, validation, value, displayValue, rules }));
  const state = field.getState();
  // Assigned during each rendering, before the effects below run, because they use `field.state`,
  // for example to refresh the display text.
  field.state = options.wrapValueState?.(state) ?? state;

  // A missing value only defers its messages, so a new field doesn't greet the user with an error.
  // Custom errors are checked after that, so they decide the validity if both apply.
  useAfterFirstRender(() => {
    onRawValueChanged?.(initialText);
    const missingValueMessages = validation.deferredValidate(value.value);
    if (missingValueMessages.length > 0) validation.deferMessages(missingValueMessages);
    if (messaging.hasCustomErrorMessages()) validation.setValid('invalidShown');
    field.showValue(value.value);
  });
  // If an empty field becomes required, its new message is deferred, unless an error is already on
  // show. While the validity is 'pending', nothing is done here.
  useChangeEffect(implicitValidators, () => {
    if (validation.valid === 'invalidShown') void field.runFullValidationAndUpdateValue();
    else if (validation.valid !== 'pending') validation.deferMessages(validation.deferredValidate(value.value));
  });
  // Without a visible error, new validators don't cause a validation at this point.
  useChangeEffect(options.validators, () => {
    if (validation.valid === 'invalidShown') void field.runFullValidationAndUpdateValue();
  });
  useChangeEffect(messaging.messagesCustom, () => validation.updateValidity(), isShallowEqual);
  // The display text follows the new converter, except while the user is typing, when a refresh
  // would replace the unfinished text.
  useChangeEffect(options.converter, () => {
    if (validation.valid === 'invalidShown') void field.runFullValidationAndUpdateValue();
    else if (!field.isTyping) field.state.refreshDisplayValue();
  });
  useLayoutEffect(() => Config.onLocaleChange(field.followLocale, field.prepareForLocale), [field]);
  useRejectedText(field, value, options.getElement);
  useLayoutEffect(() => {
    const element = options.getElement?.();
    // Unlike `blur`, `focusout` bubbles, so the outer element hears when the focus leaves the
    // input inside it.
    element?.addEventListener('focusout', field.endEdit);
    return () => element?.removeEventListener('focusout', field.endEdit);
  }, []);
  useChangeEffect(options.value, () => {
    const { value: next } = options;
    // If the application passes back the value that it got from `onValueChanged`, both are the
    // same and nothing happens. Null does get through and clears a field that has a value.
    if (next !== undefined && !Object.is(next, value.value)) field.setFromApplication(next);
  });

  const { messagesCustom, componentMessages } = messaging;
  // `messaging` is the same object at each rendering, so the two lists it is computed from serve
  // as dependencies.
  const messages = useMemo(() => messaging.visibleMessages, [messagesCustom, componentMessages]);
  return {
    value: value.value,
    displayValue: displayValue.value,
    setValue: field.setValue,
    setDisplayValue: field.setDisplayValue,
    methods: field,
    textFieldProps: {
      ...(displayOptions?.messages !== 'none' && { messages }),
      value: displayValue.value,
      onInput: field.onInput,
      onCommit: field.onCommit,
    },
    onCommitValue: field.onCommitValue,
  };
}

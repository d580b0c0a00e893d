/*
 * Combines what text fields share: settings, label, notes, clear icon and length limit.
 * `TextInput` fills missing settings from the form, and then the hooks build on each other:
 * `useLengthFilter` supplies the input callback, `useTextFieldInputHandlers` takes it and returns
 * the current text with its handlers, and `useTextField` gets that text and returns the props and
 * context for the frame. Callers contribute the element itself through `control`, which receives
 * the collected `ControlProps`. Read-only fields go to `ReadonlyTextField` and don't call
 * `control`.
 */
import type { ComponentChildren, Ref, RefObject } from 'preact';
import { FormFieldContext, type FormSettings, useFormContext } from '../hooks/formContext.ts';
import { useFormReset } from '../hooks/useFormReset.ts';
import { useHover } from '../hooks/useHover.ts';
import { useSelectedText } from '../hooks/useSelectedText.ts';
import { textAlignStyles } from '../interpolations/index.ts';
import { FieldNotes, type FieldNotesProps } from '../messages/fieldNotes.tsx';
import { classNames } from '../utils/classNames.ts';
import type { CountBy } from '../utils/lengthFilter.ts';
import type { ValueUpdateDetail } from '../utils/valueUpdateDetail.ts';
import { ClearIcon } from '../visuals/clearIcon.tsx';
import { Label } from '../visuals/label.tsx';
import { MaxLengthLiveRegion } from './maxLengthLiveRegion.tsx';
import { ReadonlyTextField } from './readonlyTextField.tsx';
import { ReadonlyTextFieldInput } from './readonlyTextFieldInput.tsx';
import { type ResizeMode, TextField } from './textField.tsx';
import { type ClearIconDisplay, useClearIcon } from './useClearIcon.ts';
import { type TextFieldHandle, useFocusableTextField } from './useFocusableTextField.ts';
import { useLengthFilter } from './useLengthFilter.ts';
import { useTextField } from './useTextField.ts';
import { useTextFieldInputHandlers } from './useTextFieldInputHandlers.ts';

/** Props that all text fields share. */
export interface TextInputProps extends FieldNotesProps {
  readonly ref?: Ref<TextFieldHandle> | undefined;
  readonly id?: string | undefined;
  readonly autoComplete?: string | undefined;
  readonly autoFocus?: boolean | undefined;
  readonly isDisabled?: boolean | undefined;
  readonly isReadonly?: boolean | undefined;
  readonly isRequired?: boolean | undefined;
  readonly label?: string | undefined;
  readonly labelEdge?: FormSettings['labelEdge'] | undefined;
  readonly labelStartWidth?: string | undefined;
  readonly placeholder?: string | undefined;
  readonly textAlign?: FormSettings['textAlign'] | undefined;
  readonly value?: string | undefined;
  /** Called on each change while the user is typing. */
  readonly onInput?: ((detail: ValueUpdateDetail<string>) => void) | undefined;
  /** Called when the user has finished typing. */
  readonly onCommit?: ((detail: ValueUpdateDetail<string>) => void) | undefined;
}

export interface LengthProps {
  /**
   * Undefined for no limit.
   */
  readonly maxLength?: number | undefined;
  /**
   * Decides how the length is counted. In code units, an emoji such as 😀 counts as two.
   */
  readonly maxLengthUnit?: CountBy | undefined;
}

/**
 * Derived from the hook, so that a handler added there also reaches `ControlProps`.
 */
type Handlers = ReturnType<typeof useTextFieldInputHandlers>['handlers'];

/** Props of an `input` or `textarea` element. */
export interface ControlProps<Control> extends Handlers {
  /**
   * Has to be attached to the rendered element. Clearing, form reset and text selection work
   * through it.
   */
  readonly ref: RefObject<Control | null>;
  readonly value: string;
  readonly class: string;
  readonly id?: string | undefined;
  readonly disabled: boolean;
  readonly autocomplete?: string | undefined;
  readonly autofocus?: boolean | undefined;
  readonly placeholder?: string | undefined;
  readonly 'aria-label'?: string | undefined;
  readonly 'aria-describedby'?: string | undefined;
  readonly 'aria-invalid'?: 'true' | undefined;
  readonly 'aria-required'?: boolean | undefined;
}

/**
 * `control` is called as a function and not used as a component. Callers create it anew on each
 * render, so as a component it would be mounted again each time, and the input would lose the
 * focus.
 */
interface Parts<Control> extends TextInputProps, LengthProps {
  /** Renders the element in which the user types. */
  readonly control: (props: ControlProps<Control>) => ComponentChildren;
  /** Options for the element that shows a read-only text. */
  readonly fixedControl?: { readonly as: 'input' | 'textarea'; readonly type?: 'password'; readonly rows?: number };
  readonly variant?: 'textarea' | undefined;
  readonly resize?: ResizeMode | undefined;
  readonly hasClearIcon?: ClearIconDisplay | undefined;
  readonly startContent?: ComponentChildren;
  readonly endContent?: ComponentChildren;
}

/** A text field, except for the element in which the user types. */
export function TextInput<Control extends HTMLInputElement | HTMLTextAreaElement>(props: Parts<Control>) {
  const form = useFormContext();
  // The form's settings apply only where a prop is undefined, so an explicit `isDisabled={false}`
  // enables a field in a disabled form.
  const { isDisabled = form.isDisabled, isReadonly = form.isReadonly, labelEdge = form.labelEdge } = props;
  const { labelStartWidth = form.labelStartWidth, textAlign = form.textAlign, maxLength } = props;

  const { enabledElementRef, readonlyElementRef, isFocused, focusProps } = useFocusableTextField<Control>({
    isDisabled,
    isReadonly,
    ref: props.ref,
  });
  useFormReset(enabledElementRef);
  const { isHover, hoverProps } = useHover({ isDisabled });
  const length = useLengthFilter(props);
  // The filtered callback has to follow the spread. Otherwise `props.onInput` would get the typed
  // text without the length filter in between.
  const { text, typeText, handlers } = useTextFieldInputHandlers({ ...props, onInput: length.onFilteredInput });
  useSelectedText(enabledElementRef, text);
  // The settled values overwrite the props, which may leave them undefined and let the form
  // decide.
  const field = useTextField({ ...props, value: text, isDisabled, isReadonly, isFocused, labelEdge });

  // Empties the text through the same hook that handles typing, then moves the focus into the
  // field. The element itself is asked whether it's disabled, because `isDisabled` comes only from
  // the props and the form.
  const clear = () => {
    // A fieldset disables only the input.
    if (enabledElementRef.current?.matches(':disabled')) return;
    typeText('');
    // The text is committed when the focus leaves the field, so the field needs the focus first.
    enabledElementRef.current?.focus();
  };
  const clearIcon = useClearIcon({
    clearIcon: <ClearIcon onClick={clear} />,
    display: props.hasClearIcon,
    hasValue: text !== '',
    isEnabled: !isDisabled && !isReadonly,
    isFocused,
    isHover,
  });

  const hasLabel = Boolean(props.label) && labelEdge !== 'none';
  // A label that isn't drawn still names the field for screen readers. With the label "City" and
  // the edge 'none', no `Label` is rendered and `aria-label` becomes "City". With a drawn label
  // this stays undefined, so that the field isn't named twice.
  const name = hasLabel ? undefined : props.label;
  const isFixed = isDisabled || isReadonly;
  // Shared by the read-only and the editable frame. `label` is false if none is drawn, which both
  // frames treat as no label.
  const frame = {
    ...field.textFieldProps,
    label: hasLabel && (
      <Label {...field.labelProps}>
        <bdi>{props.label}</bdi>
      </Label>
    ),
    labelEdge,
    labelStartWidth,
    // Fields that can't be edited need no help.
    inlineUserAssistance: (
      <FieldNotes {...(isFixed ? { messages: props.messages } : props)} {...field.userAssistanceProps} />
    ),
  };
  // The provider has to enclose both frames, because they read states such as loading from it.
  // `isReadonly` is tested first, so a field that is also disabled appears as read-only text. A
  // field that is only disabled keeps its input, with `disabled` set.
  return (
    <FormFieldContext.Provider value={field.formFieldContext}>
      {isReadonly ? (
        <ReadonlyTextField {...frame} {...focusProps}>
          <ReadonlyTextFieldInput
            {...props.fixedControl}
            ariaLabel={name}
            ariaLabelledby={hasLabel ? field.labelProps.id : undefined}
            autoFocus={props.autoFocus}
            elementRef={readonlyElementRef}
            textAlign={textAlign}
            value={text}
          />
        </ReadonlyTextField>
      ) : (
        <TextField
          {...frame}
          {...hoverProps}
          onFocus={focusProps.onfocusin}
          onBlur={focusProps.onfocusout}
          resize={props.resize}
          startContent={props.startContent}
          mainContent={props.control({
            ...handlers,
            ref: enabledElementRef,
            value: text,
            class: classNames(['kx-text-field-input', textAlignStyles[textAlign]]),
            id: field.inputProps.id,
            disabled: isDisabled,
            autocomplete: props.autoComplete,
            autofocus: props.autoFocus,
            placeholder: props.placeholder || undefined,
            'aria-label': name,
            'aria-describedby': field.inputProps.ariaDescribedby,
            'aria-invalid': field.inputProps.ariaInvalid,
            'aria-required': props.isRequired,
          })}
          endContent={
            clearIcon || props.endContent ? (
              <>
                {clearIcon}
                {props.endContent}
              </>
            ) : null
          }
        />
      )}
      {/*
       * Only for the field in which the user is typing. Otherwise, screen readers would announce all fields of a form that
       * opens.
       */}
      {maxLength !== undefined && isFocused && !isFixed && <MaxLengthLiveRegion {...length} maxLength={maxLength} />}
    </FormFieldContext.Provider>
  );
}

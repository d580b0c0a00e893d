/*
 * Lays out an editable text field. `TextField` draws the outer element, which listens for focus,
 * keys and the mouse, and decides whether the label stands outside the box or in it. `Container`
 * draws the box with its start, middle and end content. It takes the disabled, focused and loading
 * states from the form field context and not from props, so the nearest provider, such as the one
 * in `TextInput`, decides how it looks.
 */
import type { ComponentChildren, Ref } from 'preact';
import { useFormFieldContext } from '../hooks/formContext.ts';
import type { FocusWithinProps } from '../hooks/useFocusWithin.ts';
import type { HoverProps } from '../hooks/useHover.ts';
import { Flex } from '../layout/flex.tsx';
import { classNames } from '../utils/classNames.ts';
import { LabelValueLayout } from '../visuals/labelValueLayout.tsx';
import type { FieldVariant } from './useTextField.ts';
import '../fieldFrame/index.ts';
import './textField.css';

/**
 * Is inserted into a class name: 'vertical' leads to `kx-text-field-resize-vertical`.
 */
export type ResizeMode = 'horizontal' | 'vertical' | 'both';

interface ContainerProps {
  readonly startContent?: ComponentChildren;
  readonly mainContent?: ComponentChildren;
  readonly endContent?: ComponentChildren;
  /**
   * Refers to the box, not to the outer element that also includes an outside label and the notes.
   */
  readonly mainFieldRef?: Ref<HTMLDivElement> | undefined;
  /** Directions in which the user can resize a text area. */
  readonly resize?: ResizeMode | undefined;
  readonly variant?: FieldVariant | undefined;
}

export interface FieldLabelProps {
  readonly label?: ComponentChildren;
  readonly labelEdge?: 'inside' | 'start' | 'top' | 'none' | undefined;
  readonly labelStartWidth?: string | undefined;
  /** Shown below the field. */
  readonly inlineUserAssistance?: ComponentChildren;
}

interface TextFieldProps extends ContainerProps, FieldLabelProps, Pick<HoverProps, 'ontouchend'> {
  readonly id?: string | undefined;
  /** Called when an element inside the field gets the focus. */
  readonly onFocus?: FocusWithinProps['onfocusin'] | undefined;
  readonly onBlur?: FocusWithinProps['onfocusout'] | undefined;
  readonly onKeyDown?: ((event: KeyboardEvent) => void) | undefined;
  readonly onMouseDown?: ((event: MouseEvent) => void) | undefined;
  readonly onMouseEnter?: ((event: MouseEvent) => void) | undefined;
  readonly onMouseLeave?: ((event: MouseEvent) => void) | undefined;
}

/** Frame of all text fields: the box, the label and the content below. */
export function TextField(props: TextFieldProps) {
  const { id, label, labelEdge, labelStartWidth, inlineUserAssistance, onFocus, onBlur, ...others } = props;
  const { onKeyDown, onMouseDown, onMouseEnter, onMouseLeave, ontouchend, ...container } = others;
  // Only these two edges use `LabelValueLayout`. In the other cases the label, if there is one, is
  // passed to the box.
  const isOutside = Boolean(label) && (labelEdge === 'start' || labelEdge === 'top');
  const hasInsideLabel = Boolean(label) && labelEdge === 'inside';
  const listeners = { onKeyDown, onMouseDown, onMouseEnter, onMouseLeave, ontouchend };
  // `focusin` and `focusout` bubble, unlike `focus` and `blur`, so this element hears them from
  // the input and from buttons in the field.
  return (
    <div
      {...listeners}
      {...{ onfocusin: onFocus, onfocusout: onBlur }}
      id={id}
      class={classNames(['kx-text-field', hasInsideLabel && 'kx-text-field-labelled-inside'])}
    >
      {isOutside ? (
        <LabelValueLayout label={label} labelEdge={labelEdge} labelStartWidth={labelStartWidth}>
          <Container {...container} />
          {inlineUserAssistance}
        </LabelValueLayout>
      ) : (
        <>
          <Container {...container} insideLabel={label} />
          {inlineUserAssistance}
        </>
      )}
    </div>
  );
}

function Container(props: ContainerProps & { readonly insideLabel?: ComponentChildren }) {
  const { insideLabel, startContent, mainContent, endContent, mainFieldRef, resize, variant } = props;
  const { isDisabled, isFocused, isLoading } = useFormFieldContext();
  // A text area variant carries its severity after the prefix: 'textareaError' would give 'error',
  // while plain 'textarea' leaves nothing and so adds no severity class.
  const severity = variant?.replace('textarea', '').toLowerCase();
  // The disabled look replaces the severity, so a disabled field gets no severity class.
  const classes = [
    'kx-text-field-container',
    insideLabel && 'kx-text-field-container-labelled',
    resize && `kx-text-field-resize-${resize}`,
    isFocused && 'kx-text-field-focused',
    isDisabled ? 'kx-text-field-disabled' : severity && `kx-c-text-field-${severity}`,
    isLoading && 'kx-text-field-loading',
    variant?.startsWith('textarea') && 'kx-text-field-textarea',
  ];
  // Start and end content get a wrapper only if there is some. That's why `TextInput` passes null
  // when neither a clear icon nor other end content exists: an empty fragment would still count as
  // content.
  return (
    <div ref={mainFieldRef ?? null} role="presentation" class={classNames(classes.map((name) => name || undefined))}>
      {startContent && <SideContent class="kx-text-field-start">{startContent}</SideContent>}
      <div class="kx-text-field-middle">
        {insideLabel}
        {mainContent}
      </div>
      {endContent && <SideContent class="kx-text-field-end">{endContent}</SideContent>}
    </div>
  );
}

const SideContent = ({ class: name, children }: { readonly class: string; readonly children: ComponentChildren }) => (
  <span class={name}>
    <Flex justify="center" align="center">
      {children}
    </Flex>
  </span>
);

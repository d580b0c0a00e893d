/*
 * Shows a fixed text as a `div`, an `input` or a `textarea`, chosen by `as`, with a common set of
 * attributes for all three. The element is stored in `elementRef`, so that the owner can reach it
 * whichever kind was rendered.
 */
import type { RefObject } from 'preact';
import { useCallback } from 'preact/hooks';
import { useTranslationBundle } from '../hooks/environment.ts';
import { useFormFieldContext } from '../hooks/formContext.ts';
import { textInterpolations } from '../interpolations/index.ts';
import { componentTextsId } from '../translationBundle/index.ts';
import { classNames } from '../utils/classNames.ts';

interface Props {
  readonly ariaLabel?: string | undefined;
  readonly ariaLabelledby?: string | undefined;
  readonly autoFocus?: boolean | undefined;
  /** The default shows the full text, however long it is. "input" can hide a password. */
  readonly as?: 'div' | 'input' | 'textarea' | undefined;
  readonly elementRef?: RefObject<HTMLElement | null> | undefined;
  readonly id?: string | undefined;
  readonly rows?: number | undefined;
  /**
   * Has an effect only if `as` is "input". The other two elements show the value in plain text.
   */
  readonly type?: 'text' | 'password' | undefined;
  readonly value?: string | undefined;
  readonly textAlign?: 'start' | 'end' | 'right' | undefined;
}

/** Shows a value that can be read and copied, but not edited. */
export function ReadonlyTextFieldInput(props: Props) {
  const { ariaLabel, ariaLabelledby, as = 'div', elementRef, id, rows, value = '', textAlign } = props;
  const { isLoading } = useFormFieldContext();
  const texts = useTranslationBundle(componentTextsId);
  const { class: alignment } = textInterpolations.textAlign(textAlign ? { textAlign } : {});
  // One callback serves all three element types. It keeps its identity as long as `elementRef`
  // does, because Preact would otherwise clear and set the ref again on each render.
  const setElement = useCallback(
    (element: HTMLElement | null) => {
      if (elementRef) elementRef.current = element;
    },
    [elementRef],
  );
  const attributes = {
    'aria-label': isLoading ? texts.formControl_loading() : ariaLabel,
    'aria-labelledby': ariaLabelledby,
    autofocus: props.autoFocus,
    class: classNames([
      as !== 'textarea' && 'kx-c-hide-scrollbar',
      as === 'div' ? 'kx-text-field-readonly' : 'kx-text-field-input',
      as === 'textarea' && 'kx-text-field-readonly-textarea',
      alignment,
    ]),
    ref: setElement,
  };
  const kind = props.type === 'password' ? ({ type: 'password' } as const) : ({ type: 'text' } as const);
  if (as === 'input') return <input {...attributes} {...kind} id={id} readOnly value={value} />;
  if (as === 'textarea') return <textarea {...attributes} id={id} readOnly rows={rows} value={value} />;
  // A `div` can't take the focus by itself, hence the `tabIndex`. The role makes screen readers
  // treat it as a text field, and `aria-readonly` as one that can't be edited.
  return (
    // biome-ignore lint/a11y/useSemanticElements: it wraps, and grows with its text
    <div {...attributes} role="textbox" aria-readonly="true" tabIndex={0}>
      {value}
    </div>
  );
}

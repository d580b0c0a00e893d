import { type BusyContext, Context } from 'kxs/kxcontext';
import type { ElementDeclaration } from 'kxs/kxelement';
import { type PropsIn, type PropsOf, Root } from 'kxs/kxvcomponent';
import { Component, type ComponentChildren, createElement, createRef, type Ref } from 'preact';
import { FormContext, type FormSettings } from 'vdom-components/hooks';
import { definePackElement } from '../definePackElement.ts';
import type { AddBusyState } from './busyState.ts';
import type { FormFieldHandle } from './handle.ts';
import type { formFieldProperties } from './properties.ts';

type CommonProps = PropsIn<typeof formFieldProperties> & { readonly id?: string };

/**
 * Properties of the component inside a field of the pack: those of its element, and those added by `defineFormField`.
 */
export type FormFieldProps<Declared> = PropsOf<Declared> & {
  readonly id?: string;
  readonly addBusyState: AddBusyState;
  readonly getElement: () => HTMLElement | null;
  /** To pass to `useFormFieldHandle`. */
  readonly ref?: Ref<FormFieldHandle>;
};

interface Details {
  /**
   * Text between the element and its work when busy states are described, as in "kx-c-town id=home is running
   * validation".
   */
  readonly busyJoint?: string;
}

/**
 * Defines the element of a form field, whose component renders a field of `vdom-components`:
 *
 *     const town = element('kx-c-town', { ...textFieldProperties, value: string.writeback() }, textFieldDetails);
 *
 *     function TownField({ ref, addBusyState, ...props }: FormFieldProps<typeof town>) {
 *       const { methods, textFieldProps } = useEditableValue({ ...props, addBusyState });
 *       return <InputText ref={useFormFieldHandle(ref, methods)} {...useAssistiveText(props)} {...textFieldProps} />;
 *     }
 *
 *     export const Town = defineFormField(town, TownField);
 */
export function defineFormField<Declared extends ElementDeclaration>(
  declaration: Declared,
  Field: (props: FormFieldProps<Declared>) => ComponentChildren,
  { busyJoint = ' is ' }: Details = {},
) {
  class FormField extends Component<PropsOf<Declared> & CommonProps> {
    readonly #element = createRef<HTMLElement>();
    readonly #field = createRef<FormFieldHandle>();
    #busyContext: BusyContext | undefined;

    override componentDidMount(): void {
      document.addEventListener('reset', this.#handleFormReset);
      const { current: element } = this.#element;
      if (element) this.#busyContext = Context.getContext(element).getBusyContext();
    }

    override componentWillUnmount(): void {
      document.removeEventListener('reset', this.#handleFormReset);
      this.#busyContext = undefined;
    }

    reset(): void {
      this.#field.current?.reset();
    }

    showMessages(): void {
      this.#field.current?.showMessages();
    }

    validate(): Promise<'valid' | 'invalid'> | undefined {
      return this.#field.current?.validate();
    }

    focus(): void {
      this.#field.current?.focus();
    }

    blur(): void {
      this.#field.current?.blur();
    }

    override render() {
      return (
        <Root id={this.props.id} ref={this.#element}>
          <FormContext.Provider value={settingsOf(this.props)}>
            {createElement(Field, {
              ...this.props,
              addBusyState: this.#addBusyState,
              getElement: this.#getElement,
              ref: this.#field,
            })}
          </FormContext.Provider>
        </Root>
      );
    }

    readonly #getElement = () => this.#element.current;

    /** The browser empties the fields only after all listeners have run. */
    readonly #handleFormReset = (event: Event): void => {
      const { target } = event;
      if (!(target instanceof Node) || !target.contains(this.#element.current)) return;
      setTimeout(() => !event.defaultPrevented && this.reset());
    };

    readonly #addBusyState: AddBusyState = (work) => {
      const description = `${declaration.tag} id=${this.props.id ?? ''}${busyJoint}${work}`;
      return this.#busyContext?.addBusyState({ description });
    };
  }
  return definePackElement(declaration, FormField);
}

/** Settings that come from the form layout around the element. `vdom-components` has defaults for the others. */
function settingsOf({ containerReadonly, labelWrapping }: CommonProps): Partial<FormSettings> {
  const isFormLayout = typeof containerReadonly === 'boolean';
  return {
    isFormLayout,
    ...(isFormLayout && { isReadonly: containerReadonly }),
    ...(labelWrapping && { labelWrapping }),
  };
}

/*
 * Declares the button element and renders it as a push button from vdom-components inside a root
 * that carries the width. The component class supplies the focus and blur methods that the
 * declaration lists, and both reach the inner button through a ref. Presses travel the other way,
 * from onAction through onKxAction to the bubbling kxAction event.
 */
import { boolean, type ElementOf, either, element, number, oneOf, string } from 'kxs/kxelement';
import { type PropsOf, Root } from 'kxs/kxvcomponent';
import { Component, createRef } from 'preact';
import { Button as PushButton } from 'vdom-components/button';
import { px } from 'vdom-components/utils';
import { definePackElement } from '../definePackElement.ts';
import './button.css';

const button = element(
  'kx-c-button',
  {
    label: string.writeback(),
    disabled: boolean.or(false).writeback(),
    /** Width of the element, as a CSS length or in pixels. */
    width: either(number, string).writeback(),
    display: oneOf('label', 'icons', 'all').or('all').writeback(),
    size: oneOf('sm', 'md', 'lg').or('md').writeback(),
    /** With "bottom", the button is as wide as its container. */
    edge: oneOf('none', 'bottom').or('none').writeback(),
    chroming: oneOf('borderless', 'outlined', 'solid', 'callToAction', 'danger').or('outlined').writeback(),
  },
  {
    methods: ['focus', 'blur'],
    events: { kxAction: { bubbles: true } },
    slots: ['startIcon', 'endIcon'],
    extension: { _OBSERVED_GLOBAL_PROPS: ['title', 'aria-label'] },
  },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-c-button': ElementOf<typeof button, Button>;
  }
}

/**
 * Adds the observed global attributes, which aren't among the declared properties.
 */
interface ButtonProps extends PropsOf<typeof button> {
  readonly title?: string;
  readonly 'aria-label'?: string;
}

export class Button extends Component<ButtonProps> {
  /**
   * Empty while the inner button isn't mounted, in which case focus and blur do nothing.
   */
  readonly #button = createRef<HTMLButtonElement>();

  focus(): void {
    this.#button.current?.focus();
  }

  blur(): void {
    this.#button.current?.blur();
  }

  override render() {
    const { label, display, size, edge, width, chroming, disabled, title, startIcon, endIcon, onKxAction } = this.props;
    // The inner button fills the root, so only the root's width matters. A bottom edge overrides
    // the width option, and a width of 120 otherwise becomes "120px".
    return (
      <Root style={{ width: edge === 'bottom' ? '100%' : (px(width) ?? '') }}>
        <PushButton
          {...{ label, display, size, edge, title, startIcon, endIcon }}
          variant={chroming}
          isDisabled={disabled}
          width="100%"
          accessibleLabel={this.props['aria-label']}
          onAction={onKxAction}
          ref={this.#button}
        />
      </Root>
    );
  }
}

// Runs when the module is loaded, so importing it is enough to define the element.
definePackElement(button, Button);

import { type ElementOf, element } from '../../elements/element.ts';
import { defineComponent, type PropsOf } from '../../vdom/defineComponent.ts';
import { startDetectContextMenuGesture } from '../../widget/gestures/contextMenuGesture.ts';
import { ButtonBase, type ButtonProps, buttonDetails, buttonProperties, buttonSlots } from './buttonBase.tsx';

const kxButton = element('kx-button', buttonProperties, {
  ...buttonDetails,
  slots: [...buttonSlots, 'contextMenu'],
  events: { kxAction: { bubbles: true } },
});

export type Button2Props = ButtonProps & PropsOf<typeof kxButton>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-button': ElementOf<typeof kxButton, Button2>;
  }
}

/** A button with an action and an optional context menu. */
export class Button2 extends ButtonBase<Button2Props> {
  protected override addInteractionListeners(element: HTMLElement, signal: AbortSignal): void {
    super.addInteractionListeners(element, signal);
    if (!this.props.contextMenu) return;
    const endDetection = startDetectContextMenuGesture(element, (event, eventType) => {
      if (this.props.disabled) return;
      event.preventDefault();
      this.openMenu({ event, eventType });
    });
    signal.addEventListener('abort', endDetection);
  }

  override render() {
    return this.renderButton({ onClick: this.#handleClick, menu: this.props.contextMenu });
  }

  readonly #handleClick = (event: MouseEvent): void => {
    // The first click may have changed the page, so the second click of a double click must not trigger another action.
    if (event.detail <= 1) this.props.onKxAction?.({ originalEvent: event });
  };
}

defineComponent(kxButton, Button2);

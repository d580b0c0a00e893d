import type { ComponentChildren } from 'preact';
import { customElement } from '../../vdom/customElement.ts';
import type { VComponentMetadata } from '../../vdom/definition.ts';
import { startDetectContextMenuGesture } from '../../widget/gestures/contextMenuGesture.ts';
import { ButtonBase, type ButtonProps, buttonDefaults, buttonMetadata } from './buttonBase.tsx';

export interface Button2Props extends ButtonProps {
  readonly contextMenu?: ComponentChildren;
  readonly onKxAction?: (detail: { readonly originalEvent: Event }) => void;
}

/** Does one thing when it is pressed, and may have a context menu. */
export class Button2 extends ButtonBase<Button2Props> {
  static readonly defaultProps = buttonDefaults;
  static readonly metadata: VComponentMetadata = {
    ...buttonMetadata,
    slots: { ...buttonMetadata.slots, contextMenu: {} },
    events: { kxAction: { bubbles: true } },
  };

  protected override followUser(element: HTMLElement, signal: AbortSignal): void {
    super.followUser(element, signal);
    if (!this.props.contextMenu) return;
    const endDetection = startDetectContextMenuGesture(element, (event, eventType) => {
      if (this.props.disabled) return;
      event.preventDefault();
      this.openMenu({ event, eventType });
    });
    signal.addEventListener('abort', endDetection);
  }

  override render() {
    return this.renderButton({ onClick: this.#act, menu: this.props.contextMenu });
  }

  readonly #act = (event: MouseEvent): void => {
    // The second click of a double click is not meant for whatever the first one did.
    if (event.detail <= 1) this.props.onKxAction?.({ originalEvent: event });
  };
}

customElement('kx-button')(Button2);

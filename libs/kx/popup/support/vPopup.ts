import { Component, type ComponentChildren, createElement, createRef } from 'preact';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import type { DismissalEvent } from '../dismissalEvent.ts';
import { position } from '../position/position.ts';
import { normalizeHorizontalAlignment } from '../position/readingDirection.ts';
import type { EnginePosition } from '../position/types.ts';
import { PopupService } from '../service.ts';
import { Surrogate } from '../surrogate.ts';

export interface VPopupProps {
  /** Can contain "start" and "end". */
  readonly position: EnginePosition;
  /** Classes of the layer. */
  readonly layerSelectors: string;
  readonly autoDismiss?: (event: DismissalEvent) => void;
  /** The first child element becomes the popup. */
  readonly children?: ComponentChildren;
}

/** Shows its content as a popup while it's rendered. */
export class VPopup extends Component<VPopupProps> {
  readonly #container = createRef<HTMLElement>();
  #popup: HTMLElement | undefined;

  override componentDidMount(): void {
    this.#update();
  }

  override componentDidUpdate(): void {
    this.#update();
  }

  override componentWillUnmount(): void {
    this.#close();
  }

  override render() {
    return createElement('div', { ref: this.#container, style: { display: 'none' } }, this.props.children);
  }

  get #position(): EnginePosition {
    return normalizeHorizontalAlignment(this.props.position, getReadingDirection() === 'rtl');
  }

  /**
   * The content may have changed to another element, or may be empty now. While the popup is open, its element is in a
   * layer, and only a surrogate is left among the children.
   */
  #update(): void {
    const launcher = this.#container.current;
    const next = [...(launcher?.children ?? [])].find((child) => !(child instanceof Surrogate));
    if (next || !this.#popup?.isConnected) this.#close();
    if (next instanceof HTMLElement) this.#open(next, launcher);
    else this.#moveToTarget();
  }

  #open(popup: HTMLElement, launcher: Element | null): void {
    this.#popup = popup;
    PopupService.getInstance().open({
      popup,
      launcher,
      position: this.#position,
      layerSelectors: this.props.layerSelectors,
      customElement: true,
      events: {
        autoDismiss: (event) => this.props.autoDismiss?.(event),
        refresh: () => this.#moveToTarget(),
      },
    });
  }

  #close(): void {
    if (this.#popup) PopupService.getInstance().close({ popup: this.#popup });
    this.#popup = undefined;
  }

  #moveToTarget(): void {
    if (this.#popup) position(this.#popup, this.#position);
  }
}

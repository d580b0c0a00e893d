/*
 * Renders a menu inside a hidden wrapper and drives it from the component's lifecycle. Mounting
 * takes the wrapper's first child element as the menu, listens for its `kxClose` and opens it.
 * Later renders can open it again, and unmounting removes the listener.
 */
import { Component, type ComponentChildren, createRef } from 'preact';
import { menuPositions, openContextMenu } from '../../widget/contextMenu/menu.ts';
import type { MenuGesture } from '../../widget/gestures/contextMenuGesture.ts';

/** The event and the gesture with which the user has requested a menu. */
export interface MenuTrigger {
  readonly event: Event;
  readonly eventType?: MenuGesture | undefined;
}

export interface VMenuProps {
  readonly eventObj: MenuTrigger;
  readonly launcherElement: Element;
  readonly onCloseCallback?: (event: Event) => void;
  /** The menu element. */
  readonly children?: ComponentChildren;
}

/** Opens a menu when it's rendered, and again when the event changes. */
export class VMenu extends Component<VMenuProps> {
  readonly #wrapper = createRef<HTMLDivElement>();
  #menu: Element | null | undefined;

  override componentDidMount(): void {
    this.#menu = this.#wrapper.current?.firstElementChild;
    this.#menu?.addEventListener('kxClose', this.#reportClose);
    this.#open();
  }

  override componentDidUpdate({ eventObj }: VMenuProps): void {
    // Compared by identity: a new object opens the menu again even if it holds the same event,
    // while a render with the same object does nothing.
    if (eventObj !== this.props.eventObj) this.#open();
  }

  override componentWillUnmount(): void {
    this.#menu?.removeEventListener('kxClose', this.#reportClose);
  }

  override render({ children }: VMenuProps) {
    return (
      <div ref={this.#wrapper} style={{ display: 'none' }}>
        {children}
      </div>
    );
  }

  readonly #reportClose = (event: Event): void => {
    // A `kxClose` that bubbles up from an element inside the menu isn't reported.
    if (event.target === this.#menu) this.props.onCloseCallback?.(event);
  };

  #open(): void {
    const { eventObj, launcherElement } = this.props;
    const { event, eventType = 'keyboard' } = eventObj;
    // A keyboard request has no pointer position to open at, so the launcher anchors the menu. A
    // missing `eventType` counts as keyboard.
    const of = eventType === 'keyboard' ? launcherElement : event;
    const position = { ...menuPositions[eventType], of };
    if (this.#menu) openContextMenu(this.#menu, event, { launcher: launcherElement, position, initialFocus: 'menu' });
  }
}

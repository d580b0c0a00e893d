import { AgentUtils } from '../../kernel/agent.ts';
import { getFocusableElementsInNode } from '../../kernel/dom/keyboardFocus.ts';
import { nextTabStop } from '../../popup/element/tabStops.ts';
import { PopupLiveRegion } from '../../popup/support/liveRegion.ts';
import type { Announcement } from './properties.ts';

const { IOS, ANDROID } = AgentUtils.OS;

/**
 * Returns the announcement that tells screen reader users how to reach the messages, or how to return. Touch users
 * don't need a way to return.
 */
export function findAnnouncement(isFromKeyboard: boolean, os: string): Announcement | undefined {
  const isTouch = os === IOS || os === ANDROID;
  if (isFromKeyboard) return isTouch ? undefined : 'navigationFromKeyboard';
  return isTouch ? 'navigationToTouch' : 'navigationToKeyboard';
}

/** Moves the keyboard focus into the messages and back with F6, until `end` is called. */
export class MessagesNavigation {
  readonly #endController = new AbortController();
  readonly #liveRegion = new PopupLiveRegion();
  /** Element that had the focus before the messages. */
  #origin: HTMLElement | undefined;

  constructor(
    private readonly container: HTMLElement,
    private readonly getText: (key: Announcement) => string,
  ) {
    const { signal } = this.#endController;
    container.addEventListener('focusin', (event) => this.#handleFocus(event), { signal });
    document.addEventListener('keydown', (event) => this.#handleKey(event), { signal });
    document.addEventListener('pointerdown', (event) => this.#handlePress(event), { signal, capture: true });
    this.#announce(false);
  }

  /** Focuses the first control of a message, or the message itself. */
  enter(message: Element | undefined): void {
    if (!message) return;
    const [control] = getFocusableElementsInNode(message);
    const target = control ?? message.firstElementChild;
    if (target instanceof HTMLElement) target.focus();
  }

  /** Restores the focus if it would be lost otherwise. */
  end(): void {
    this.#endController.abort();
    this.#liveRegion.destroy();
    const { activeElement, body } = document;
    if (activeElement === body || this.container.contains(activeElement)) this.#goBack();
  }

  /** Keeps the Tab key within the messages, because their place in the document is far from where they appear. */
  keepTab(event: KeyboardEvent): void {
    if (event.key !== 'Tab' || event.defaultPrevented) return;
    const stops = getFocusableElementsInNode(this.container);
    const active = stops.find((stop) => stop === document.activeElement);
    const next = stops.length > 0 ? nextTabStop(stops, active, event.shiftKey) : 'popup';
    if (!next) return;
    event.preventDefault();
    if (next !== 'popup') next.focus();
  }

  #handleFocus({ relatedTarget }: FocusEvent): void {
    // The related target is null if the focus comes from a message that was just removed.
    if (relatedTarget instanceof HTMLElement && !this.container.contains(relatedTarget)) this.#origin = relatedTarget;
  }

  /**
   * Forgets the previous element when the user presses elsewhere on the page. On a phone, restoring the focus to a
   * field would open the keyboard.
   */
  #handlePress({ target }: PointerEvent): void {
    if (!(target instanceof Node && this.container.contains(target))) this.#origin = undefined;
  }

  #handleKey(event: KeyboardEvent): void {
    if (event.key !== 'F6' || event.defaultPrevented) return;
    event.preventDefault();
    if (event.target instanceof Node && this.container.contains(event.target)) {
      this.#goBack();
    } else {
      this.container.dispatchEvent(new CustomEvent('kxFocus'));
      this.#announce(true);
    }
  }

  #goBack(): void {
    if (this.#origin?.isConnected) this.#origin.focus();
  }

  #announce(isFromKeyboard: boolean): void {
    const key = findAnnouncement(isFromKeyboard, AgentUtils.getAgentInfo().os);
    if (key) this.#liveRegion.announce(this.getText(key));
  }
}

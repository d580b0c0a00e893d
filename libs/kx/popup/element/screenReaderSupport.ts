import { AgentUtils } from '../../kernel/agent.ts';
import { PopupLiveRegion } from '../support/liveRegion.ts';
import { PopupSkipLink } from '../support/skipLink.ts';
import type { OpenPopupOwner } from './openPopup.ts';

/** Phones have no keys for entering and leaving a popup. They get links instead, which only screen readers see. */
function isTouchPlatform(): boolean {
  const { os } = AgentUtils.getAgentInfo();
  return os === AgentUtils.OS.IOS || os === AgentUtils.OS.ANDROID;
}

/**
 * Announces an open popup to screen readers, and helps their users to enter and leave it. Must be destroyed when the
 * popup closes.
 */
export class ScreenReaderSupport {
  readonly #liveRegion = new PopupLiveRegion();
  readonly #enterLink: PopupSkipLink | undefined;
  readonly #leaveLink: PopupSkipLink | undefined;

  constructor(owner: OpenPopupOwner, enter: () => void) {
    const { initialFocus, launcher, content } = owner;
    const isTouch = isTouchPlatform();
    const state = initialFocus === 'none' ? 'None' : 'FirstFocusable';
    this.#liveRegion.announce(owner.getTranslatedString(`ariaLiveRegionInitialFocus${state}${isTouch ? 'Touch' : ''}`));
    if (!isTouch) return;
    const createLink = (sibling: Element, key: string, name: string, callback: () => void) =>
      new PopupSkipLink(sibling, owner.getTranslatedString(key), callback, owner.getSubId(name));
    if (launcher) this.#enterLink = createLink(launcher, 'ariaFocusSkipLink', 'focusSkipLink', enter);
    this.#leaveLink = createLink(content, 'ariaCloseSkipLink', 'closeSkipLink', () => owner.close('forced'));
  }

  get closeLink(): HTMLElement | undefined {
    return this.#leaveLink?.getLink();
  }

  /** Whether a node is in the link that leads into the popup. The link itself is outside the popup. */
  isEnterLink(node: Node): boolean {
    return this.#enterLink?.getLink().contains(node) ?? false;
  }

  destroy(): void {
    this.#liveRegion.destroy();
    this.#enterLink?.destroy();
    this.#leaveLink?.destroy();
  }
}
